import { createKeyedTurns } from './keyedTurns';
import type { SecureStore } from './ports';

interface Sealed {
  iv: Uint8Array<ArrayBuffer>;
  data: ArrayBuffer;
}

/**
 * Values lie in IndexedDB, encrypted with a key that the browser keeps and never hands out. Unlike a phone, it
 * can't tie them to an unlocked screen.
 */
function createIndexedStore(databaseName: string): SecureStore {
  const inTurn = createKeyedTurns();
  const open = untilItFails(() => openDatabase(databaseName));
  const openKey = untilItFails(async () => keyOf(await open()));

  return {
    read: (name) =>
      inTurn(name, async () => {
        const get = (store: IDBObjectStore) => store.get(name);
        const sealed = await inStore<Sealed | undefined>(await open(), 'values', get, 'readonly');
        // Nothing there: the app's first start doesn't wait for a key.
        if (!sealed) return null;
        const key = await openKey();
        const bytes = await crypto.subtle.decrypt({ name: 'AES-GCM', iv: sealed.iv }, key, sealed.data);
        return new TextDecoder('utf-8', { ignoreBOM: true }).decode(bytes);
      }),
    write: (name, value) =>
      inTurn(name, async () => {
        const key = await openKey();
        const iv = crypto.getRandomValues(new Uint8Array(12));
        const data = await crypto.subtle.encrypt(
          { name: 'AES-GCM', iv },
          key,
          new TextEncoder().encode(value),
        );
        await inStore(await open(), 'values', (store) => store.put({ iv, data } satisfies Sealed, name));
      }),
    remove: (name) =>
      inTurn(name, async () => {
        await inStore(await open(), 'values', (store) => store.delete(name));
      }),
  };
}

/** Does the work once; after a failure the next call tries again. */
function untilItFails<T>(work: () => Promise<T>): () => Promise<T> {
  let done: Promise<T> | undefined;
  return () =>
    (done ??= work().catch((error) => {
      done = undefined;
      throw error;
    }));
}

function openDatabase(name: string): Promise<IDBDatabase> {
  return new Promise((resolve, reject) => {
    const request = indexedDB.open(name, 1);
    request.onupgradeneeded = () => {
      request.result.createObjectStore('values');
      request.result.createObjectStore('keys');
    };
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
}

async function keyOf(database: IDBDatabase): Promise<CryptoKey> {
  const fresh = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, [
    'encrypt',
    'decrypt',
  ]);
  // Only the first window to get here adds its key; `add` on an existing one would undo the transaction.
  await inStore(database, 'keys', (store) => {
    const found = store.getKey('main');
    found.onsuccess = () => found.result ?? store.add(fresh, 'main');
    return found;
  });
  return inStore<CryptoKey>(database, 'keys', (store) => store.get('main'));
}

/** Settles with the transaction, not with the request: only then is the value on the disk. */
function inStore<T>(
  database: IDBDatabase,
  name: 'values' | 'keys',
  ask: (store: IDBObjectStore) => IDBRequest,
  mode: 'readonly' | 'readwrite' = 'readwrite',
): Promise<T> {
  return new Promise((resolve, reject) => {
    const transaction = database.transaction(name, mode, { durability: 'strict' });
    const request = ask(transaction.objectStore(name));
    transaction.oncomplete = () => resolve(request.result as T);
    transaction.onabort = () => reject(transaction.error);
  });
}

export const secureStore: SecureStore = createIndexedStore('zentrova');
