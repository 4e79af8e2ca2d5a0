/*
 * Runs the whole life of stored registrations against an in-memory store: prepare, attach, retire,
 * account deletion and purge. Each test starts with an empty `stored` map and looks into it
 * directly, to see what is really left on the device. Failures are staged through `mayWrite`,
 * which can refuse writes by key, and through `isCurrent` callbacks that turn false midway. The
 * short helpers fix the owner, activity and ids, so a test names only what it varies.
 */
import { beforeEach, expect, test } from 'vitest';

import { uuid } from '../../../core/ids';
import { textDigest } from '../../../core/journal/fingerprints';
import { createMemoryStore, setSecureStore, type StoredValues } from '../../../platform/secureStore.node';
import { resumeFreeActivityAccountCleanup, resumeFreeActivityRetention } from './freeActivityCleanup';
import {
  beginFreeActivityAccountDeletion,
  bindFreeActivityDeletionReceipt,
  freeActivityDeletionBinding,
} from './freeActivityDeletion';
import {
  assertFreeActivityWritable,
  attachFreeActivity,
  prepareFreeActivity,
  readFreeActivitySlot,
  retireFreeActivity,
} from './freeActivitySlots';
import { freeActivityFingerprint } from './operationRecord';
import { FREE_ACTIVITY_CATALOG_KEY, freeActivityIndexKey, freeActivitySlotKey } from './retentionRecords';
import { freeActivityWritesAllowed } from './retentionStore';

/**
 * The message of `retentionFault`, repeated here so that a refusal by `ensure` can be told from a
 * storage error such as 'full'.
 */
const FAULT = '本机报名原记录或索引尚未核对，已停止新提交，请保留原记录后重试';
const owner = { api: 'https://a.cn', accountId: uuid() };
const activity = { ...owner, entityId: uuid() };
const [SLOT, INDEX] = [freeActivitySlotKey(activity), freeActivityIndexKey(owner)];
const [ticketId, requestKey, recordId] = [uuid(), uuid(), uuid()];
const bodyWith = (formAnswers: object) =>
  JSON.stringify({
    freeOnly: true,
    attendeeName: ' 林舟 ',
    attendeePhone: '138',
    formAnswers,
    ticketTypeId: ticketId,
  });
/**
 * The answers are out of order and the name has spaces around it, so the fingerprint test covers
 * both sorting and trimming.
 */
const body = bodyWith({ b: 1, a: 2 });
const yes = () => true;
const anonymous = () => ({ kind: 'anonymous' }) as const;

let stored: StoredValues;
let mayWrite: (key: string) => boolean;
beforeEach(() => {
  stored = new Map();
  mayWrite = yes;
  const store = createMemoryStore(stored);
  setSecureStore({
    ...store,
    // Only writes can be refused; the other operations still reach the real store, as on a full
    // device.
    write: (key, text) => (mayWrite(key) ? store.write(key, text) : Promise.reject(new Error('full'))),
  });
});

const prepare = (which = activity, text = body, isCurrent = yes) =>
  prepareFreeActivity(which, { ticketId, requestKey, body: text }, isCurrent);
const another = (of = owner) => ({ ...of, entityId: uuid() });
/**
 * Not a pure read: reading a reserved entry with a sound slot also moves it to ready.
 */
const original = async () => JSON.parse((await readFreeActivitySlot(activity))!).pending.originalRequest;
const holdsName = () => [...stored.values()].some((text) => text?.includes('林舟'));
const begin = () => beginFreeActivityAccountDeletion(owner, owner.accountId, yes);
const bind = (status: string, requestId = 'd1') =>
  bindFreeActivityDeletionReceipt(owner, { requestId, status }, owner.accountId, yes);

test('the fingerprint is the one that the server works out', async () => {
  const text = `{"version":1,"actorUserId":"${owner.accountId}","activityId":"${activity.entityId}","ticketTypeId":"${ticketId}","attendeeName":"林舟","attendeePhone":"138","formAnswers":{"a":2,"b":1},"freeOnly":true}`;
  // The ids are put in lower case before hashing, so this spelling has to give the same digest.
  const shouted = { ...activity, entityId: activity.entityId.toUpperCase() };
  expect(await freeActivityFingerprint(shouted, body)).toBe(textDigest(text));
});

test('a request is stored once, and loses its body when its registration is confirmed', async () => {
  // Both calls are for one activity. The second finds the slot filled and gets the first request
  // back, although its own answers differ.
  const [first, second] = await Promise.all([prepare(), prepare(activity, bodyWith({}))]);
  expect([first.started, second]).toEqual([true, { started: false, raw: first.raw }]);
  await assertFreeActivityWritable(activity, requestKey, body);
  // A trailing space leaves the fingerprint as it is, so it's the literal comparison of the bodies
  // that refuses this.
  await expect(assertFreeActivityWritable(activity, requestKey, `${body} `)).rejects.toThrow(FAULT);
  expect(await attachFreeActivity(activity, requestKey, recordId, yes)).toContain(recordId);
  await expect(attachFreeActivity(activity, requestKey, uuid(), yes)).rejects.toThrow(FAULT);

  // The index can still record `scrub_pending`, but the receipt can't replace the slot. The name
  // therefore stays until the later pass writes it.
  mayWrite = (key) => key !== SLOT;
  const { originalRequest } = await retireFreeActivity(activity, requestKey, recordId, yes);
  expect([originalRequest.cleanupPending, holdsName()]).toEqual([true, true]);
  mayWrite = yes;
  await resumeFreeActivityRetention(anonymous);
  expect(await original()).toEqual({ ...originalRequest, cleanupPending: undefined });
  expect(holdsName()).toBe(false);
});

test('a request whose caller left isn’t started, and the next read makes it ready', async () => {
  // The caller leaves at the moment the slot is written, so the entry stays reserved and can't be
  // asserted.
  expect((await prepare(activity, body, () => !stored.has(SLOT))).started).toBe(false);
  await expect(assertFreeActivityWritable(activity, requestKey, body)).rejects.toThrow(FAULT);
  // The read can't move the entry to ready now, so it has to hold back the body.
  mayWrite = () => false;
  expect((await original()).readOnly).toBe(true);
  mayWrite = yes;
  expect((await original()).body).toBe(body);
  await assertFreeActivityWritable(activity, requestKey, body);
});

test('an owner whose index was never written is blocked', async () => {
  // The catalogue is written first, so the owner stays listed with `indexPending` and `initial`
  // but has no index. That first entry can still be read, while anything new for the owner is
  // refused.
  mayWrite = (key) => key !== INDEX;
  await expect(prepare()).rejects.toThrow('full');
  mayWrite = yes;
  expect((await original()).readOnly).toBe(true);
  await expect(prepare(another())).rejects.toThrow(FAULT);
  await expect(begin()).rejects.toThrow(FAULT);
});

// In order: a name of equal byte length fails the fingerprint; one more space exceeds the entry's
// `bytes`; a readonly entry needs a `recordId`; and the catalogue's exact shape allows no further
// field.
test.each([
  [SLOT, '林舟', '周林'],
  [SLOT, '{', '{ '],
  [INDEX, '"state":"ready"', '"state":"readonly"'],
  [FREE_ACTIVITY_CATALOG_KEY, '{', '{"more":1,'],
])('a damaged record blocks and stays, case %#', async (key, sound, damaged) => {
  await prepare();
  stored.set(key, stored.get(key)!.replace(sound, damaged));
  const before = [...stored];
  await expect(prepare()).rejects.toThrow(FAULT);
  expect([...stored]).toEqual(before);
});

// With neither scope nor index the owner counts as settled, so the slot's own version decides.
test('without an entry, only a slot of the earliest format is passed on', async () => {
  stored.set(SLOT, '{"version":1}');
  expect(await prepare()).toEqual({ started: false, raw: '{"version":1}' });
  stored.set(SLOT, '{"version":3}');
  await expect(prepare()).rejects.toThrow(FAULT);
});

// Each 字 takes 3 bytes: 22,000 make 66,000, over the slot's 65,536, while 21,000 make 63,000 and
// fit. A ninth such slot brings an owner to at least 567,000, over 524,288 − 8,192 = 516,096. For
// the device, 32 slots hold 2,016,000 bytes of answers, and their other fields take them past
// 2,031,616. The entry cases stop at the 129th and the 257th.
test.each([
  ['a slot’s bytes', 22_000, []],
  ['an owner’s bytes', 21_000, [8]],
  ['an owner’s entries', 0, [128]],
  ['the device’s bytes', 21_000, [8, 8, 8, 7]],
  ['the device’s entries', 0, [100, 100, 56]],
])('what exceeds %s is refused before anything is written', async (_, length, counts) => {
  const text = bodyWith({ a: '字'.repeat(length) });
  let last = owner;
  for (const count of counts) {
    last = { ...owner, accountId: uuid() };
    for (let made = 0; made < count; made++) await prepare(another(last), text);
  }
  const before = [...stored];
  // The extra request goes to the last owner, who is below the owner limits in the device cases,
  // so only the device limit can refuse it.
  await expect(prepare(another(last), text)).rejects.toThrow(FAULT);
  expect([...stored]).toEqual(before);
});

test('a deletion stops registrations at once, and only a completed one removes them', async () => {
  await prepare();
  // `begin` retires the owner as soon as it's called, before its own turn, so the registration
  // ahead of it is refused too.
  const [queued, begun] = [prepare(another()), begin()];
  await expect(queued).rejects.toThrow(FAULT);
  expect([await begun, await begin()]).toEqual([true, false]);
  // A failed status binds the id `d1` but leaves the state at requested, so the pass below removes
  // nothing.
  await bind('failed');
  await expect(bind('completed', 'd2')).rejects.toThrow(FAULT);
  await resumeFreeActivityRetention(anonymous);
  expect(await freeActivityDeletionBinding(owner)).toMatchObject({ state: 'requested', requestId: 'd1' });
  expect([holdsName(), (await original()).readOnly]).toEqual([true, true]);
});

test('a purge takes 16 slots at a time, and ends only when the account has left', async () => {
  const neighbour = another({ ...owner, accountId: uuid() });
  await prepare(neighbour);
  const before = new Map(stored);
  for (let made = 0; made < 17; made++) await prepare(another());
  await begin();
  await bind('completed');

  expect(await resumeFreeActivityAccountCleanup(owner, anonymous)).toBe(false);
  // Of 17 slots 16 are gone, which leaves one slot and the index.
  expect(stored.size).toBe(before.size + 2);
  expect(await resumeFreeActivityAccountCleanup(owner, () => ({ kind: 'account', ...owner }))).toBe(false);
  // The last slot went although the account is signed in; the index with its marker stays.
  expect(stored.size).toBe(before.size + 1);
  const isListed = () => stored.get(FREE_ACTIVITY_CATALOG_KEY)!.includes(owner.accountId);
  // The identity becomes uncertain just when the owner leaves the catalogue. The purge then has to
  // list the owner again and keep its writes blocked.
  const returning = () => ({ kind: isListed() ? 'anonymous' : 'unresolved' }) as const;
  expect([await resumeFreeActivityAccountCleanup(owner, returning), isListed()]).toEqual([false, true]);
  expect(freeActivityWritesAllowed(owner)).toBe(false);

  expect(await resumeFreeActivityAccountCleanup(owner, anonymous)).toBe(true);
  expect([stored, freeActivityWritesAllowed(owner)]).toEqual([before, true]);
});
