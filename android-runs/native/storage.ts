import type { Device } from '../device';
import { expoModule } from './expoClasses';

/** The secure store, and the folders in which the app notes what it has put there. */
export function storageModules({ disk: { vault, folders }, later }: Device) {
  return {
    ExpoSecureStore: expoModule({
      getValueWithKeyAsync: later((key: string) => vault.get(key) ?? null),
      setValueWithKeyAsync: later((value: string, key: string) => void vault.set(key, value)),
      deleteValueWithKeyAsync: later((key: string) => void vault.delete(key)),
    }),
    ExponentFileSystem: expoModule({
      documentDirectory: 'file:///data/files/',
      cacheDirectory: 'file:///data/cache/',
      getInfoAsync: later((uri: string) => ({ exists: folders.has(uri) })),
      makeDirectoryAsync: later((uri: string) => void folders.add(uri)),
      deleteAsync: later((uri: string) => void folders.delete(uri)),
    }),
  };
}
