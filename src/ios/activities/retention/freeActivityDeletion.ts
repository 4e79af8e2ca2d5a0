import { isOneOf } from '../../../core/json';
import {
  checkedOwner,
  ensure,
  type FreeActivityDeletionMarker,
  type FreeActivityOwner,
} from './retentionRecords';
import { inTurn, readIndex, readOwner, retire, writeIndex, writeScopes } from './retentionStore';

export const DELETION_STATUSES = ['processing', 'completed', 'failed'] as const;

/** Writes down that the account's deletion is about to be asked for. False when that has been done before. */
export async function beginFreeActivityAccountDeletion(
  given: FreeActivityOwner,
  accountId: string,
  isCurrent: () => boolean,
): Promise<boolean> {
  const owner = checkedOwner(given);
  ensure(accountId === owner.accountId);
  // Registrations that are ahead in the queue have to stop too.
  retire(owner);
  return inTurn(async () => {
    ensure(isCurrent());
    const { scope, scopesWith, indexSoFar, isSettled } = await readOwner(owner);
    ensure(isSettled);
    if (indexSoFar.deletion) return false;
    await writeScopes(scopesWith(scope ?? { ...owner, indexPending: true }));
    ensure(isCurrent());
    await writeIndex({
      ...indexSoFar,
      deletion: { state: 'requested', requestId: null, identityVerified: true },
    });
    await writeScopes(scopesWith(owner));
    return true;
  });
}

export const freeActivityDeletionBinding = (owner: FreeActivityOwner) =>
  inTurn(async (): Promise<FreeActivityDeletionMarker | null> => {
    const { index, isSettled } = await readOwner(owner);
    ensure(isSettled);
    return index?.deletion ?? null;
  });

/** Ties the marker to the server's request. Only a completed one lets the owner's records be purged. */
export const bindFreeActivityDeletionReceipt = (
  owner: FreeActivityOwner,
  { requestId, status }: { requestId: string; status: string },
  accountId: string,
  isCurrent: () => boolean,
) =>
  inTurn(async () => {
    ensure(isCurrent() && accountId === owner.accountId && isOneOf(DELETION_STATUSES, status));
    const index = await readIndex(owner);
    ensure(index?.deletion && (index.deletion.requestId ?? requestId) === requestId);
    const state = status === 'completed' ? 'confirmed' : index.deletion.state;
    await writeIndex({ ...index, deletion: { ...index.deletion, state, requestId } });
  });
