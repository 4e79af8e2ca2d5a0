import { onNewPhone } from './newPhone.node';
import type { SecureStore } from './ports';

/** A value of null stands for one that is there but can't be decrypted. */
export type StoredValues = Map<string, string | null>;

/** A new store on the values of an earlier one is the app started again. */
export function createMemoryStore(values: StoredValues = new Map()): SecureStore {
  return {
    async read(key) {
      const value = values.get(key);
      if (value === null) throw new Error('A value in the secure store can no longer be read.');
      return value ?? null;
    },
    async write(key, value) {
      values.set(key, value);
    },
    async remove(key) {
      values.delete(key);
    },
  };
}

let current = createMemoryStore();

export const secureStore: SecureStore = {
  read: (key) => current.read(key),
  write: (key, value, access) => current.write(key, value, access),
  remove: (key) => current.remove(key),
};

/** Puts another store behind `secureStore`: an empty one, an earlier life's, or one that fails. */
export function setSecureStore(store: SecureStore): void {
  current = store;
}

onNewPhone(() => setSecureStore(createMemoryStore()));
