import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js';
import { deleteAsync, documentDirectory, getInfoAsync, makeDirectoryAsync } from 'expo-file-system/legacy';
import {
  deleteItemAsync,
  getItemAsync,
  setItemAsync,
  WHEN_UNLOCKED_THIS_DEVICE_ONLY,
} from 'expo-secure-store';

import { deviceCrypto } from './deviceCrypto';
import type { SecureStore } from './ports';
import { createVaultStore, type Vault, type WrittenNames } from './vaultStore';

// Android has no limit on the size of a value, so nothing is split here.
const vault: Vault = {
  read: (name) => getItemAsync(name),
  async write(name, value, access) {
    await setItemAsync(name, value, access ? { keychainAccessible: WHEN_UNLOCKED_THIS_DEVICE_ONLY } : {});
    // A write resolves even when the disk is full. A deletion does report that, also for a key that isn't there.
    await deleteItemAsync('never.written');
  },
  remove: (name) => deleteItemAsync(name),
};

// Each name is noted as an empty folder, which is made and removed in one step. Long names only fit as a digest.
async function note(name: string): Promise<string> {
  const digest = await deviceCrypto.digest('SHA-256', utf8ToBytes(name));
  return `${documentDirectory}written-keys/${bytesToHex(digest)}`;
}
const written: WrittenNames = {
  has: async (name) => (await getInfoAsync(await note(name))).exists,
  add: async (name) => makeDirectoryAsync(await note(name), { intermediates: true }),
  remove: async (name) => deleteAsync(await note(name), { idempotent: true }),
};

export const secureStore: SecureStore = createVaultStore(vault, written);
