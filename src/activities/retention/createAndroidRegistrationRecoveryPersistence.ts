import { is } from '../../core/shape';
import { untilRestart } from '../../platform/untilRestart';
import {
  createAndroidRegistrationRetention,
  type RegistrationRetention,
} from './createAndroidRegistrationRetention';
import { moduleCalls, type RecoveryModulePorts } from './moduleCalls';
import { isOriginalKey } from './registrationScope';

/** Where the original requests of registrations lie. */
export interface RegistrationRecoveryPersistence {
  read(key: string): Promise<string | null>;
  /** True once `next` is stored for good; false when something else than `expected` is there. */
  commitIfUnchangedDurably(key: string, expected: string | null, next: string): Promise<boolean>;
  /** Where there is one, free registrations are stored through it. */
  retention?: RegistrationRetention;
}

const NEEDS = {
  versions: ['originalRequestStorageVersion'],
  operations: ['readOriginal', 'commitOriginalIfUnchanged'],
} as const;

const unavailable = () => new Error('Registration storage unavailable');
const originalText = is.text(1, 65_536);

/** Stores a text once under its key, and never replaces it. */
export function createAndroidRegistrationRecoveryPersistence(
  getNative: RecoveryModulePorts['getNative'],
  digest?: RecoveryModulePorts['digest'],
): Required<RegistrationRecoveryPersistence> {
  const { call } = moduleCalls(getNative, NEEDS, unavailable);
  /** After a failure nobody knows what lies under the key, so it's left alone until the app starts again. */
  const failedKeys = untilRestart(new Set<string>());

  async function withKey<T>(key: string, operation: () => Promise<T>): Promise<T> {
    if (!isOriginalKey(key) || failedKeys.has(key)) throw unavailable();
    try {
      return await operation();
    } catch {
      failedKeys.add(key);
      throw unavailable();
    }
  }

  return {
    retention: createAndroidRegistrationRetention({ getNative, digest }),

    read: (key) =>
      withKey(key, async () =>
        is.nullable(originalText).require(await call('readOriginal', key), unavailable),
      ),

    async commitIfUnchangedDurably(key, expected, next) {
      originalText.require(next, unavailable);
      if (expected !== null && expected !== next) throw unavailable();
      return withKey(key, async () => {
        const reply = await call('commitOriginalIfUnchanged', key, expected, next);
        const isStored = is.boolean.require(reply, unavailable);
        if (isStored && (await call('readOriginal', key)) !== next) throw unavailable();
        return isStored;
      });
    },
  };
}
