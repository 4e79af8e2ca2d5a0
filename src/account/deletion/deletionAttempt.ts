import type { RegistrationRetention } from '../../activities/retention/createAndroidRegistrationRetention';
import type { RegistrationOwner } from '../../activities/retention/registrationScope';
import type { RegistrationDeletionState } from '../../activities/retention/retentionRecords';
import type { AccountDeletionReceipt } from './deletionReceipt';

export interface DeletionRetention {
  owner: RegistrationOwner;
  store: Pick<RegistrationRetention, 'readDeletion' | 'reserveDeletion' | 'confirmDeletion' | 'resume'>;
  secureAttempt: () => string;
}

export const resultUnknown = () => new Error('ACCOUNT_DELETION_RESULT_UNKNOWN');

/** What this phone knows of an attempt to delete the account. Each `check` throws once the caller is gone. */
export function createDeletionAttempt({ store, secureAttempt, ...given }: DeletionRetention) {
  const owner = { ...given.owner };
  return {
    read: () => store.readDeletion(owner),

    /** Writes the attempt down before its request leaves. An account has one on a phone. */
    async reserve(check: () => void): Promise<RegistrationDeletionState> {
      const earlier = await store.readDeletion(owner);
      check();
      if (earlier.phase !== 'absent') throw resultUnknown();
      const id = secureAttempt();
      const reserved = await store.reserveDeletion(owner, id);
      const { phase, requestId, localAttemptId } = reserved;
      if (phase !== 'requested' || requestId !== null || localAttemptId !== id) throw resultUnknown();
      return reserved;
    },

    /** Removes the registrations of a deleted account, and answers whether any may be left. */
    async settle(receipt: AccountDeletionReceipt, local: RegistrationDeletionState, check: () => void) {
      if (receipt.status !== 'completed') return false;
      if (!local.localAttemptId || (local.requestId ?? receipt.requestId) !== receipt.requestId) return true;
      try {
        await store.confirmDeletion(owner, local.localAttemptId, receipt);
        check();
        return (await store.resume()).pending;
      } catch {
        return true;
      }
    },
  };
}
