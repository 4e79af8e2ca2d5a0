import { inStore, openDatabase, untilItFails } from './database.web';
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
  const open = untilItFails(() => openDatabase(databaseName, ['values', 'keys']));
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

export const secureStore: SecureStore = createIndexedStore('zentrova');
