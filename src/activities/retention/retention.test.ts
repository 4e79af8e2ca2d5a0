/*
 * Runs the persistence against our own recovery module over a store in memory, from the first
 * commit of a text to the cleanup after an account's deletion. Each call of `start` is a new run
 * of the app, and two runs share only the map they are given, so what the second one knows was
 * really stored. Failures are made by replacing an operation of the module or a method of the
 * storage. The two sides of the persistence are told apart by their errors, one for the plain
 * texts and one for retention.
 */
import { randomUUID } from 'node:crypto';

import { describe, expect, test, vi } from 'vitest';

import { textDigest } from '../../core/journal/fingerprints';
import { createMemoryStore, type StoredValues } from '../../platform/secureStore.node';
import { createAndroidRegistrationRecoveryPersistence } from './createAndroidRegistrationRecoveryPersistence';
import { createRegistrationRecoveryModule } from './module/createRegistrationRecoveryModule';
import { originalKey } from './registrationScope';
import { registrationRetentionOwner, registrationRetentionUtf8Bytes } from './retentionRecords';

const FAULT = '本机报名资料尚未核对，原记录已保留；不会自动重新提交';
const UNAVAILABLE = 'Registration storage unavailable';
const AT = '2026-05-01T08:00:00Z';

const owner = { apiBaseUrl: 'https://a.cn/api', environment: 'production', accountId: randomUUID() };
/**
 * The owner stays the same and the activity is new at each call, so several originals can belong
 * to one account.
 */
const newScope = (of = owner) => ({ ...of, communityId: randomUUID(), activityId: randomUUID() });
const scope = newScope();
const key = originalKey(scope);
const request = { requestKey: randomUUID(), ticketId: randomUUID(), body: '{"attendeeName":"林晓"}' };
const registration = {
  id: randomUUID(),
  ticketTypeId: request.ticketId,
  amountMinor: 0,
  status: 'confirmed',
};
const receipt = { requestId: 'deletion-1', status: 'completed', completedAt: AT };

/** One run of the app. `replaced` stands for a module that answers otherwise. */
function start(stored: StoredValues = new Map(), replaced = {}, storage = createMemoryStore(stored)) {
  // `replaced` is spread last, so it wins over the module's own operation or version of that name.
  const module = { ...createRegistrationRecoveryModule(storage), ...replaced };
  return { stored, ...createAndroidRegistrationRecoveryPersistence(() => module, textDigest) };
}

describe('the persistence', () => {
  // Both commits expect an empty key, and the first one called takes it. After that, committing
  // the stored text again is true and another text is false, while asking to change 甲 into 乙 is an
  // error. Retention reports such a text as absent, since it was never reserved.
  test('lets one of two texts win, and keeps it over a restart', async () => {
    const { commitIfUnchangedDurably: commit, stored } = start();
    expect(await Promise.all([commit(key, null, '甲'), commit(key, null, '乙')])).toEqual([true, false]);
    expect([await commit(key, '甲', '甲'), await commit(key, '乙', '乙')]).toEqual([true, false]);
    await expect(commit(key, '甲', '乙')).rejects.toThrow(UNAVAILABLE);
    expect(await start(stored).read(key)).toBe('甲');
    expect(await start(stored).retention.read(scope)).toMatchObject({ phase: 'absent' });
  });

  // The suffix adds parts after the third id, the capitals break the prefix, and the last key
  // lacks one digit of the first unit, the h of https.
  test.each([`${key}.price-revisions.v1`, key.toUpperCase(), key.replace('.0068', '.068')])(
    'takes no other key',
    (other) => expect(start().read(other)).rejects.toThrow(UNAVAILABLE),
  );

  // The replaced operation answers true but stores nothing, so its word alone must not pass for a
  // durable commit. The doubt then stays with this key for the rest of the run, while another key
  // can still be read.
  test('leaves a key alone once the module has failed on it', async () => {
    const commitOriginalIfUnchanged = vi.fn(async () => true);
    const { read, commitIfUnchangedDurably } = start(new Map(), { commitOriginalIfUnchanged });
    await expect(commitIfUnchangedDurably(key, null, '甲')).rejects.toThrow(UNAVAILABLE);
    await expect(read(key)).rejects.toThrow(UNAVAILABLE);
    expect(await read(originalKey(newScope()))).toBeNull();
  });

  test.each(['{', null])('never takes the damaged record %s for an absent one', async (damaged) => {
    const { stored, commitIfUnchangedDurably } = start();
    await commitIfUnchangedDurably(key, null, '甲');
    // The module writes the owner's list before the original and a map keeps the order of
    // insertion, so the last name is the original's.
    const name = [...stored.keys()].at(-1)!;
    stored.set(name, damaged);
    await expect(start(stored).read(key)).rejects.toThrow(UNAVAILABLE);
    await expect(start(stored).commitIfUnchangedDurably(key, null, '乙')).rejects.toThrow(UNAVAILABLE);
    // The refused commit must not have written over the damaged record either.
    expect(stored.get(name)).toBe(damaged);
  });
});

describe('a free original', () => {
  test('is reserved, stored, and then reduced to its receipt for good', async () => {
    const { retention, read, commitIfUnchangedDurably, stored } = start();
    const original = await retention.reserve(scope, request, '林晓😀');
    // Two characters of three bytes and one of four make 10.
    expect(original.originalBytes).toBe(10);
    await expect(retention.reserve(scope, { ...request, requestKey: randomUUID() }, 'x')).rejects.toThrow(
      FAULT,
    );
    // A commit must bring the very text that was reserved.
    await expect(retention.commit(original, '林晓')).rejects.toThrow(FAULT);
    await retention.commit(original, '林晓😀');
    expect(await read(key)).toBe('林晓😀');

    // Repeating the same redaction is harmless, so a caller cut off after it can simply try again.
    // Another registration's id is a fault.
    await retention.redact(original, registration, AT);
    await retention.redact(original, registration, AT);
    await expect(retention.redact(original, { ...registration, id: randomUUID() }, AT)).rejects.toThrow(
      FAULT,
    );
    expect([...stored.values()].join()).not.toContain('林晓');
    // The name is gone, but the key still counts as taken, both for a plain commit and, after a
    // restart, for a new reservation.
    expect(await commitIfUnchangedDurably(key, null, '甲')).toBe(false);
    await expect(start(stored).retention.reserve(scope, request, 'x')).rejects.toThrow(FAULT);
  });

  // A reservation is held in memory until its text is committed, and the store has no shape for
  // it. A step of the cleanup leaves it alone, and a restart forgets it.
  test('that never got its body holds its place in this run only', async () => {
    const { retention, commitIfUnchangedDurably, stored } = start();
    await retention.reserve(scope, request, 'x');
    await retention.resume();
    expect(await retention.read(scope)).toMatchObject({ phase: 'reserved' });
    expect(await commitIfUnchangedDurably(key, null, '甲')).toBe(false);
    expect(await start(stored).retention.read(scope)).toMatchObject({ phase: 'absent' });
  });

  test('has its limits in units and in bytes', async () => {
    // Each call starts a new run, so no earlier reservation of the same scope can be the reason
    // for a refusal.
    const reserve = (body: string, text: string) =>
      start().retention.reserve(scope, { ...request, body }, text);
    // This body is at both of its limits at once: 32,768 units of two bytes each are 65,536 bytes.
    await reserve('é'.repeat(32_768), 'x'.repeat(65_536));
    // The first body has one unit too many. The second has few units, but 21,846 times three bytes
    // is 65,538. The third ends in half a surrogate pair, which has no size in UTF-8.
    for (const body of ['x'.repeat(32_769), '林'.repeat(21_846), 'a\ud83d']) {
      await expect(reserve(body, 'x')).rejects.toThrow(FAULT);
    }
    await expect(reserve('x', 'x'.repeat(65_537))).rejects.toThrow(FAULT);
    // The characters sit at the edges between one, two and three bytes: 1 + 2 + 2 + 3.
    expect(registrationRetentionUtf8Bytes('\u007f\u0080\u07ff\u0800')).toBe(8);
  });
});

describe('the deletion of an account', () => {
  const attempt = randomUUID();
  // Another account on the same server. Its original must outlive the deletion.
  const stranger = originalKey(newScope({ ...owner, accountId: randomUUID() }));

  // Stores `count` originals of the owner, the first by way of a reservation and the others as
  // plain texts, since the cleanup has to find both kinds. The deletion is left requested, not
  // confirmed.
  async function withOriginals(count: number) {
    const phone = start();
    await phone.commitIfUnchangedDurably(stranger, null, '陈默');
    await phone.retention.commit(await phone.retention.reserve(scope, request, '林晓'), '林晓');
    for (let made = 1; made < count; made++) {
      await phone.commitIfUnchangedDurably(originalKey(newScope()), null, '林晓');
    }
    await phone.retention.reserveDeletion(owner, attempt);
    return phone;
  }

  test('removes its originals, sixteen at a step, once it is confirmed', async () => {
    const { retention, stored, read } = await withOriginals(17);
    // A deletion that is only requested removes nothing yet.
    expect(await retention.resume()).toMatchObject({ processed: 0, pending: false });
    await retention.confirmDeletion(owner, attempt, receipt);
    // Two calls at once must report the same step. One after the other, they would have answered
    // 16 and then 1.
    const steps = await Promise.all([retention.resume(), retention.resume()]);
    expect(steps).toMatchObject(Array(2).fill({ processed: 16, pending: true }));
    expect(await start(stored).retention.resume()).toMatchObject({ processed: 1, pending: false });
    expect([...stored.values()].join()).not.toContain('林晓');
    expect(await read(stranger)).toBe('陈默');
    expect(await retention.readDeletion(owner)).toMatchObject({
      phase: 'confirmed',
      requestId: 'deletion-1',
    });
  });

  // Two originals and then the owner's list make three removals, so every place for a cut is
  // tried. At the third, the originals are gone but still listed, and the next step must cope with
  // removing them again.
  test.each([1, 2, 3])('goes on when the cleanup was cut off at its removal %i', async (failing) => {
    const { retention, stored } = await withOriginals(2);
    await retention.confirmDeletion(owner, attempt, receipt);
    const storage = createMemoryStore(stored);
    let removals = 0;
    const remove = (name: string) =>
      ++removals === failing ? Promise.reject(new Error('cut')) : storage.remove(name);
    // The storage's own error comes through here, not the retention fault.
    await expect(start(stored, {}, { ...storage, remove }).retention.resume()).rejects.toThrow('cut');
    expect(await retention.resume()).toMatchObject({ pending: false });
    expect([...stored.values()].join()).not.toContain('林晓');
  });

  test('also finds an original whose storing was cut off', async () => {
    const stored: StoredValues = new Map();
    const storage = createMemoryStore(stored);
    // Only the first write gets through. That has to be the owner's list: if the original came
    // first, it would now lie in the store with no list to lead the cleanup to it.
    const write = (name: string, text: string) =>
      stored.size > 0 ? Promise.reject(new Error('cut')) : storage.write(name, text);
    const cutOff = start(stored, {}, { ...storage, write });
    await expect(cutOff.commitIfUnchangedDurably(key, null, '林晓')).rejects.toThrow(UNAVAILABLE);

    const { retention } = start(stored);
    await retention.reserveDeletion(owner, attempt);
    await retention.confirmDeletion(owner, attempt, receipt);
    await retention.resume();
    expect([...stored.values()].join()).not.toContain('林晓');
  });

  // The attempt that reserved the deletion is the only one that can confirm it, and only with a
  // completed receipt. Once confirmed, the request's id is fixed.
  test('is one attempt with one completed request', async () => {
    const { retention } = await withOriginals(1);
    await expect(retention.reserveDeletion(owner, randomUUID())).rejects.toThrow(FAULT);
    await expect(retention.confirmDeletion(owner, randomUUID(), receipt)).rejects.toThrow(FAULT);
    await expect(
      retention.confirmDeletion(owner, attempt, { ...receipt, status: 'pending' }),
    ).rejects.toThrow(FAULT);
    await retention.confirmDeletion(owner, attempt, receipt);
    await expect(retention.confirmDeletion(owner, attempt, { ...receipt, requestId: 'b' })).rejects.toThrow(
      FAULT,
    );
  });
});

const absent = { phase: 'absent', registrationId: null, deletionRequestId: null };
const report = { processed: 0, pending: false, coverage: 'tracked-registration-only' };
/**
 * Well formed in itself but of another activity, so only the comparison with the scope asked for
 * can refuse it.
 */
const foreign = {
  scope: newScope(),
  requestKey: request.requestKey,
  ticketId: request.ticketId,
  amountMinor: 0,
  fingerprint: textDigest(''),
  originalBytes: 1,
};

// Each reply has one flaw, such as a confirmed deletion without its request, or 17 removals where
// a step may make 16.
test.each([
  ['readRegistrationRetention', { ...absent, registrationId: randomUUID() }],
  ['readRegistrationRetention', { ...absent, deletionRequestId: 'a' }],
  ['readRegistrationRetention', { ...absent, phase: 'reserved' }],
  ['readRegistrationRetention', { ...absent, phase: 'reserved', original: foreign }],
  ['readRegistrationDeletion', { phase: 'confirmed', localAttemptId: randomUUID(), requestId: null }],
  ['readRegistrationDeletion', { phase: 'absent', localAttemptId: randomUUID(), requestId: null }],
  ['resumeRegistrationRetention', { ...report, processed: 17 }],
  ['resumeRegistrationRetention', { ...report, coverage: 'all' }],
])('a native %s that answers %j is not believed', async (operation, reply) => {
  const { retention } = start(new Map(), { [operation]: async () => JSON.stringify(reply) });
  // All three operations are called for each row, so the table needn't say which method belongs to
  // which name.
  const all = Promise.all([retention.read(scope), retention.readDeletion(owner), retention.resume()]);
  await expect(all).rejects.toThrow(FAULT);
});

// A single version other than 1 makes the whole group of operations count as missing, and each
// side reports that with its own error.
test('a module of another version is unavailable', async () => {
  const { retention, read } = start(new Map(), { originalRequestStorageVersion: 2 });
  expect(retention.available()).toBe(false);
  await expect(retention.read(scope)).rejects.toThrow(FAULT);
  await expect(read(key)).rejects.toThrow(UNAVAILABLE);
});

// Each address has another spelling or isn't HTTPS. Parsing would lower the capitals and drop the
// default port, the slash at the end and the user's name, so the result differs from the text.
test.each([
  'https://a.cn/',
  'https://a.cn?',
  'https://me@a.cn',
  'http://a.cn',
  'https://A.cn',
  'https://a.cn:443',
])('nobody owns anything at %s', (apiBaseUrl) =>
  expect(() => registrationRetentionOwner({ ...owner, apiBaseUrl })).toThrow(FAULT),
);
