import { isLookupKey, isUuidText } from '../../../core/ids';
import { recordOf } from '../../../core/json';
import { checkQuotas } from './checkQuotas';
import { freeActivityFingerprint, operationRecord, provenBody } from './operationRecord';
import {
  ensure,
  FREE_ACTIVITY_LIMITS,
  type FreeActivityRetentionEntry,
  type OwnedActivity,
  type OwnerIndex,
  sizeOf,
} from './retentionRecords';
import {
  freeActivityWritesAllowed,
  inTurn,
  readIndex,
  readOwner,
  retire,
  slotOf,
  withEntry,
  writeIndex,
  writeScopes,
} from './retentionStore';

// A free registration goes: prepare, assert, send, attach once the server names it, retire once it's confirmed.

const entryIn = (index: OwnerIndex | null, { entityId }: OwnedActivity) =>
  index?.entries.find((entry) => entry.entityId === entityId);

async function readSlot(activity: OwnedActivity): Promise<string | null> {
  ensure(isUuidText(activity.entityId));
  const { scope, index, isSettled } = await readOwner(activity);
  const stored = await slotOf(activity).read();
  if (scope?.purged) retire(activity);
  ensure(!scope?.purged);

  const initial = scope?.initial?.entityId === activity.entityId ? scope.initial : undefined;
  const entry = entryIn(index, activity) ?? initial;
  if (!entry) {
    // Only a slot of the earliest format may be without an entry.
    ensure(isSettled && !index?.deletion && (stored === null || recordOf(JSON.parse(stored)).version === 1));
    return stored;
  }

  const readOnly = JSON.stringify(operationRecord(activity, entry));
  const hasBody = entry.state === 'reserved' || entry.state === 'ready';
  if (!isSettled || !index || index.deletion || !hasBody || stored === null) return readOnly;
  const body = await provenBody(activity, entry, stored);
  try {
    if (entry.state === 'reserved') await writeIndex(withEntry(index, { ...entry, state: 'ready' }));
  } catch {
    return readOnly;
  }
  return JSON.stringify(operationRecord(activity, entry, body));
}

/** The request with its body where that can be proved, and else in the read-only form. */
export const readFreeActivitySlot = (activity: OwnedActivity) => inTurn(() => readSlot(activity));

/** Stores a request before it's sent. Only with `started` may it be sent; otherwise `raw` has to be settled. */
export const prepareFreeActivity = (
  activity: OwnedActivity,
  { ticketId, requestKey, body }: { ticketId: string; requestKey: string; body: string },
  isCurrent: () => boolean,
) =>
  inTurn(async () => {
    const mayGoOn = () => isCurrent() && freeActivityWritesAllowed(activity);
    ensure(mayGoOn() && isUuidText(ticketId) && isLookupKey(requestKey));
    const earlier = await readSlot(activity);
    if (earlier !== null) return { started: false, raw: earlier };

    const { owner, scope, scopesWith, indexSoFar, isSettled } = await readOwner(activity);
    ensure(isSettled && !indexSoFar.deletion);
    const { entityId } = activity;
    const fingerprint = await freeActivityFingerprint(activity, body);
    const request = {
      entityId,
      ticketId,
      requestKey,
      fingerprint,
      recordId: null,
      state: 'reserved',
    } as const;
    const full = operationRecord(owner, request, body);
    const entry = { ...request, bytes: sizeOf(full) };
    ensure(entry.bytes <= FREE_ACTIVITY_LIMITS.slot && mayGoOn());
    const index = { ...indexSoFar, entries: [...indexSoFar.entries, entry] };
    const announced = scopesWith(scope ?? { ...owner, indexPending: true, initial: entry });
    await checkQuotas(announced, index);

    // Each record is listed before it exists, so that a purge finds everything that holds personal data.
    if (!scope) await writeScopes(announced);
    ensure(mayGoOn());
    await writeIndex(index);
    await writeScopes(scopesWith(owner));
    ensure(mayGoOn());
    const raw = JSON.stringify(full);
    await slotOf(activity).write(raw);
    if (!mayGoOn()) return { started: false, raw: JSON.stringify(operationRecord(owner, entry)) };
    await writeIndex(withEntry(index, { ...entry, state: 'ready' }));
    return { started: mayGoOn(), raw };
  });

/** The last check before sending: the slot is ready and holds exactly this request. */
export const assertFreeActivityWritable = (activity: OwnedActivity, requestKey: string, body: string) =>
  inTurn(async () => {
    const { index, isSettled } = await readOwner(activity);
    const entry = entryIn(index, activity);
    ensure(isSettled && entry?.state === 'ready' && entry.requestKey === requestKey);
    const stored = await slotOf(activity).read();
    ensure(stored !== null && (await provenBody(activity, entry, stored)) === body);
    // Reading an index with a deletion marker has retired its owner.
    ensure(freeActivityWritesAllowed(activity));
  });

type Binding = [activity: OwnedActivity, requestKey: string, recordId: string, isCurrent: () => boolean];

async function bindRegistration(
  [activity, requestKey, recordId, isCurrent]: Binding,
  state?: FreeActivityRetentionEntry['state'],
) {
  const index = await readIndex(activity);
  const found = entryIn(index, activity);
  ensure(isCurrent() && freeActivityWritesAllowed(activity) && index && found?.requestKey === requestKey);
  ensure(isUuidText(recordId) && (found.recordId ?? recordId) === recordId);
  const entry = { ...found, recordId, state: state ?? found.state };
  return { entry, index: await writeIndex(withEntry(index, entry)) };
}

/** Notes the registration that the server made of the request, and answers the slot. */
export const attachFreeActivity = (...binding: Binding) =>
  inTurn(async () => {
    await bindRegistration(binding);
    const raw = await readSlot(binding[0]);
    ensure(raw !== null);
    return raw;
  });

/** Replaces a request by its receipt. After a failure the entry waits for a later pass, and its form says so. */
export async function removeBody(index: OwnerIndex, entry: FreeActivityRetentionEntry) {
  const done = { ...entry, state: 'readonly' } as const;
  const receipt = operationRecord(index, done);
  const bytes = sizeOf(receipt);
  try {
    ensure(bytes <= FREE_ACTIVITY_LIMITS.receipt);
    await slotOf(receipt.pending).write(JSON.stringify(receipt));
    return { index: await writeIndex(withEntry(index, { ...done, bytes })), pending: receipt.pending };
  } catch {
    return { index, pending: operationRecord(index, entry).pending };
  }
}

/** Removes the body, with name and phone number, of a request whose registration is confirmed. */
export const retireFreeActivity = (...binding: Binding) =>
  inTurn(async () => {
    const { index, entry } = await bindRegistration(binding, 'scrub_pending');
    return (await removeBody(index, entry)).pending;
  });
