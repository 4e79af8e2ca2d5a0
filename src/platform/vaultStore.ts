import { createKeyedTurns } from './keyedTurns';
import type { SecureStore } from './ports';

/** The phone's encrypted storage. A value that it can't decrypt any more reads as null, like an absent one. */
export interface Vault {
  read(name: string): Promise<string | null>;
  write(name: string, value: string, access?: 'whenUnlockedThisDeviceOnly'): Promise<void>;
  remove(name: string): Promise<void>;
}

/** The names that were written, kept outside the vault: they must outlive its encryption key. */
export interface WrittenNames {
  has(name: string): Promise<boolean>;
  add(name: string): Promise<void>;
  remove(name: string): Promise<void>;
}

/**
 * Tells a lost value from an absent one. The name is noted after the value is stored and struck out before
 * it is removed, so an app killed in between never leaves a name whose value was absent all along.
 */
export function createVaultStore(vault: Vault, written: WrittenNames): SecureStore {
  const inTurn = createKeyedTurns();
  return {
    read: (key) =>
      inTurn(key, async () => {
        const name = vaultName(key);
        const value = await vault.read(name);
        if (value !== null) await written.add(name);
        else if (await written.has(name))
          throw new Error('A value in the secure store can no longer be read.');
        return value;
      }),
    write: (key, value, access) =>
      inTurn(key, async () => {
        const name = vaultName(key);
        const earlier = await vault.read(name).catch(() => undefined);
        try {
          await vault.write(name, value, access);
          await written.add(name);
        } catch (refusal) {
          // Android keeps in memory what didn't fit on the disk, and stores it with the next value that does.
          if (earlier === null) await vault.remove(name).catch(() => {});
          else if (earlier !== undefined) await vault.write(name, earlier, access).catch(() => {});
          throw refusal;
        }
      }),
    remove: (key) =>
      inTurn(key, async () => {
        const name = vaultName(key);
        await written.remove(name);
        await vault.remove(name);
      }),
  };
}

const ENCODED = 'hex.';

/** The vault takes letters, digits, ".", "_" and "-" only. Any other key is written as hexadecimal text. */
function vaultName(key: string): string {
  if (/^[A-Za-z0-9._-]+$/.test(key) && !key.startsWith(ENCODED)) return key;
  const units = Array.from({ length: key.length }, (_, at) =>
    key.charCodeAt(at).toString(16).padStart(4, '0'),
  );
  return ENCODED + units.join('');
}
