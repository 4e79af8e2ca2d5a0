import { queued } from '../../../core/journal/exclusive';
import { createJournalRecord, createTypedRecord } from '../../../core/journal/journalRecord';
import { securePaymentStorage as storage } from '../../../core/session/sessionStorage';
import type { Shape } from '../../../core/shape';
import { untilRestart } from '../../../platform/untilRestart';
import {
  catalogShape,
  checkedOwner,
  ensure,
  FREE_ACTIVITY_CATALOG_KEY,
  freeActivityIndexKey,
  type FreeActivityOwner,
  type FreeActivityRetentionEntry,
  freeActivitySlotKey,
  indexShape,
  type OwnedActivity,
  type OwnerIndex,
  ownerKey,
  type OwnerScope,
  retentionFault,
} from './retentionRecords';

/** The quotas span all owners, so the whole store has one queue. Never wait for it from inside. */
export const inTurn = <T>(operation: () => Promise<T>) =>
  queued({ storage, space: 'free activity retention', key: '' }, operation);

/** The keys of the owners whose deletion has begun. After a start, reading their indexes fills it again. */
export const retiredOwners = untilRestart(new Set<string>());
export const retire = (owner: FreeActivityOwner) => void retiredOwners.add(ownerKey(owner));
export const freeActivityWritesAllowed = (owner: FreeActivityOwner) => !retiredOwners.has(ownerKey(owner));

const damaged = (cause?: unknown) => (cause instanceof Error ? cause : retentionFault());
const typed = <T>(key: string, shape: Shape<T>) =>
  createTypedRecord({ storage, key, shape, damaged, unsaved: retentionFault });

const catalog = () => typed(FREE_ACTIVITY_CATALOG_KEY, catalogShape);
export const readScopes = async () => (await catalog().read())?.scopes ?? [];
export const writeScopes = (scopes: OwnerScope[]) => catalog().write({ version: 1, scopes });

const indexOf = (owner: FreeActivityOwner) => typed(freeActivityIndexKey(owner), indexShape(owner));
export const writeIndex = (index: OwnerIndex) => indexOf(index).write(index);

export async function readIndex(owner: FreeActivityOwner): Promise<OwnerIndex | null> {
  const index = await indexOf(owner).read();
  if (index?.deletion) retire(owner);
  return index;
}

/** The index with this entry in the place of the one for its activity. */
export const withEntry = (index: OwnerIndex, entry: FreeActivityRetentionEntry): OwnerIndex => ({
  ...index,
  entries: index.entries.map((other) => (other.entityId === entry.entityId ? entry : other)),
});

export const slotOf = (activity: OwnedActivity) =>
  createJournalRecord({ storage, key: freeActivitySlotKey(activity), unsaved: retentionFault });

export async function removeForCertain(key: string): Promise<void> {
  await storage.remove(key);
  ensure((await storage.read(key)) === null);
}

/** What the catalogue and its own index say of an owner. */
export async function readOwner(given: FreeActivityOwner) {
  const owner = checkedOwner(given);
  const scopes = await readScopes();
  const index = await readIndex(owner);
  const scope = scopes.find((one) => ownerKey(one) === ownerKey(owner));
  return {
    owner,
    scopes,
    scope,
    index,
    /** Catalogue and index agree, and no operation was cut off between them. */
    isSettled: !scope === !index && !scope?.indexPending && !scope?.purged,
    /** The index, or the one that a new owner begins with. */
    indexSoFar: index ?? ({ version: 1, ...owner, entries: [] } satisfies OwnerIndex),
    /** The catalogue's scopes with this one for the owner. */
    scopesWith: (next: OwnerScope) =>
      scope ? scopes.map((one) => (one === scope ? next : one)) : [...scopes, next],
  };
}
