import { inStore, openDatabase, untilItFails } from './database.web';

// A page has no file system. Its files are blobs in IndexedDB, under addresses like a phone's.
export const CACHE = 'file:///cache/';

const open = untilItFails(() => openDatabase('zentrova-files', ['files']));

/** Documents that were picked in their place. As on a phone, the right to read them ends with the app's run. */
const documents = new Map<string, Blob>();

/** One spelling for each address, whether or not the caller has escaped its name. */
const keyOf = (uri: string) => (URL.canParse(uri) ? new URL(uri).href : uri);

const inside = (directory: string) => {
  const prefix = keyOf(directory).replace(/\/?$/, '/');
  return IDBKeyRange.bound(prefix, `${prefix}\uFFFF`);
};

export async function findBlob(uri: string): Promise<Blob | undefined> {
  return (
    documents.get(uri) ??
    inStore<Blob | undefined>(await open(), 'files', (store) => store.get(keyOf(uri)), 'readonly')
  );
}

export async function blobAt(uri: string): Promise<Blob> {
  const blob = await findBlob(uri);
  if (!blob) throw new Error('There is no such file.');
  return blob;
}

export async function putBlob(uri: string, blob: Blob): Promise<void> {
  await inStore(await open(), 'files', (store) => store.put(blob, keyOf(uri)));
}

/** Removes a file, or a directory with all that is in it. */
export async function removeBlobs(uri: string): Promise<void> {
  documents.delete(uri);
  await inStore(await open(), 'files', (store) => {
    store.delete(inside(uri));
    return store.delete(keyOf(uri));
  });
}

export async function namesIn(directory: string): Promise<string[]> {
  const range = inside(directory);
  const keys = await inStore<string[]>(await open(), 'files', (store) => store.getAllKeys(range), 'readonly');
  const names = keys.map((key) => key.slice(String(range.lower).length).replace(/\/.*/, ''));
  return [...new Set(names)].map(decodeURIComponent);
}

/** Gives a picked file an address. */
export async function addBlob(name: string, blob: Blob, place: 'cache' | 'documents'): Promise<string> {
  const path = `${crypto.randomUUID()}/${encodeURIComponent(name)}`;
  const uri = place === 'cache' ? CACHE + path : `content://documents/${path}`;
  if (place === 'cache') await putBlob(uri, blob);
  else documents.set(uri, blob);
  return uri;
}
