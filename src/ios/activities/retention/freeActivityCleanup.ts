import type { ActiveIdentity } from '../../../activities/retention/useAndroidRegistrationRetentionLifecycle';
import { removeBody } from './freeActivitySlots';
import {
  ensure,
  FREE_ACTIVITY_LIMITS,
  freeActivityIndexKey,
  type FreeActivityOwner,
  freeActivitySlotKey,
  ownerKey,
  type OwnerScope,
} from './retentionRecords';
import {
  inTurn,
  readIndex,
  readOwner,
  readScopes,
  removeForCertain,
  retire,
  retiredOwners,
  writeIndex,
  writeScopes,
} from './retentionStore';

const batchOf = <Entry>(entries: Entry[]) => entries.slice(0, FREE_ACTIVITY_LIMITS.purgeBatch);

/**
 * Slots are removed no matter who is signed in. The marker stays until the deleted account has surely
 * signed out, since it's what refuses that account's writes.
 */
async function purge(given: FreeActivityOwner, getIdentity: () => ActiveIdentity): Promise<boolean> {
  const { owner, scopes, scope, scopesWith, index } = await readOwner(given);
  ensure(scope);
  function hasLeft(): boolean {
    const identity = getIdentity();
    return identity.kind === 'account'
      ? identity.accountId !== owner.accountId
      : identity.kind === 'anonymous';
  }
  const isConfirmed = index?.deletion?.state === 'confirmed';
  const purged = scopesWith({ ...scope, purged: true });

  if (scope.purged) ensure(!index || (isConfirmed && index.entries.length === 0));
  else {
    if (!isConfirmed) return false;
    let { entries } = index;
    for (const { entityId } of batchOf(entries)) {
      await removeForCertain(freeActivitySlotKey({ ...owner, entityId }));
      entries = entries.slice(1);
      await writeIndex({ ...index, entries });
    }
    if (entries.length > 0 || !hasLeft()) return false;
    await writeScopes(purged);
  }

  if (!hasLeft()) return false;
  await removeForCertain(freeActivityIndexKey(owner));
  if (!hasLeft()) return false;
  await writeScopes(scopes.filter((other) => other !== scope));
  if (hasLeft()) {
    retiredOwners.delete(ownerKey(owner));
    return true;
  }
  retire(owner);
  await writeScopes(purged);
  return false;
}

/** One bounded step of removing a deleted account's records. True once all of them are gone. */
export const resumeFreeActivityAccountCleanup = (
  owner: FreeActivityOwner,
  getIdentity: () => ActiveIdentity,
) => inTurn(() => purge(owner, getIdentity)).catch(() => false);

async function tidy(scope: OwnerScope, getIdentity: () => ActiveIdentity): Promise<void> {
  let index = await readIndex(scope);
  if (scope.purged || index?.deletion?.state === 'confirmed') await purge(scope, getIdentity);
  else if (index && !index.deletion) {
    const waiting = index.entries.filter(({ state }) => state === 'scrub_pending');
    for (const entry of batchOf(waiting)) ({ index } = await removeBody(index, entry));
  }
}

/** One bounded pass over all owners. One whose records are damaged doesn't hold up the others. */
export const resumeFreeActivityRetention = (getIdentity: () => ActiveIdentity) =>
  inTurn(async () => {
    for (const scope of await readScopes()) await tidy(scope, getIdentity).catch(() => undefined);
  });
