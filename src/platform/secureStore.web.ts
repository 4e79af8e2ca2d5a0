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
export function createIndexedStore(databaseName: string): SecureStore {
  const inTurn = createKeyedTurns();
  let opened: Promise<{ database: IDBDatabase; key: CryptoKey }> | undefined;
  const open = () =>
    (opened ??= openDatabase(databaseName).catch((error) => {
      opened = undefined;
      throw error;
    }));

  return {
    read: (name) =>
      inTurn(name, async () => {
        const { database, key } = await open();
        const sealed = await inStore<Sealed | undefined>(database, 'values', (store) => store.get(name));
        if (!sealed) return null;
        const bytes = await crypto.subtle.decrypt({ name: 'AES-GCM', iv: sealed.iv }, key, sealed.data);
        return new TextDecoder('utf-8', { ignoreBOM: true }).decode(bytes);
      }),
    write: (name, value) =>
      inTurn(name, async () => {
        const { database, key } = await open();
        const iv = crypto.getRandomValues(new Uint8Array(12));
        const data = await crypto.subtle.encrypt(
          { name: 'AES-GCM', iv },
          key,
          new TextEncoder().encode(value),
        );
        await inStore(database, 'values', (store) => store.put({ iv, data } satisfies Sealed, name));
      }),
    remove: (name) =>
      inTurn(name, async () => {
        const { database } = await open();
        await inStore(database, 'values', (store) => store.delete(name));
      }),
  };
}

async function openDatabase(name: string): Promise<{ database: IDBDatabase; key: CryptoKey }> {
  const database = await new Promise<IDBDatabase>((resolve, reject) => {
    const request = indexedDB.open(name, 1);
    request.onupgradeneeded = () => {
      request.result.createObjectStore('values');
      request.result.createObjectStore('keys');
    };
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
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
  return { database, key: await inStore<CryptoKey>(database, 'keys', (store) => store.get('main')) };
}

/** Settles with the transaction, not with the request: only then is the value on the disk. */
function inStore<T>(
  database: IDBDatabase,
  name: 'values' | 'keys',
  ask: (store: IDBObjectStore) => IDBRequest,
): Promise<T> {
  return new Promise((resolve, reject) => {
    const transaction = database.transaction(name, 'readwrite', { durability: 'strict' });
    const request = ask(transaction.objectStore(name));
    transaction.oncomplete = () => resolve(request.result as T);
    transaction.onabort = () => reject(transaction.error);
  });
}

export const secureStore: SecureStore = createIndexedStore('zentrova');
