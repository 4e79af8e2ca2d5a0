import { expect, test } from 'vitest';

import { createMemoryStore } from '../../platform/secureStore.node';
import { createJournalRecord } from './journalRecord';
import { scopedRequest } from './scopedRequest';
import { exclusive } from './singleFlight';

const busy = () => new Error('busy');

test('one operation at a time on a record, whoever asks and however it ends', async () => {
  const storage = createMemoryStore();
  const lock = { storage, space: 'orders', key: 'a' };
  let fail = (_: Error) => {};
  const first = exclusive(lock, busy, () => new Promise((_, reject) => (fail = reject)));

  await expect(exclusive({ ...lock }, busy, async () => 1)).rejects.toThrow('busy');
  expect(await exclusive({ ...lock, key: 'b' }, busy, async () => 1)).toBe(1);
  expect(await exclusive({ ...lock, space: 'refunds' }, busy, async () => 1)).toBe(1);
  expect(await exclusive({ ...lock, storage: createMemoryStore() }, busy, async () => 1)).toBe(1);

  fail(new Error('lost'));
  await expect(first).rejects.toThrow('lost');
  expect(await exclusive(lock, busy, async () => 1)).toBe(1);
});

test('a record counts as written when it comes back, and only for who is still there', async () => {
  const storage = createMemoryStore();
  let present = true;
  const check = () => {
    if (!present) throw new Error('gone');
  };
  const unsaved = () => new Error('unsaved');
  const record = createJournalRecord({ storage, key: 'k', check, unsaved });
  await record.write('one');
  expect(await record.read()).toBe('one');

  const full = { ...storage, write: async () => undefined };
  const lost = createJournalRecord({ storage: full, key: 'k', check, unsaved });
  await expect(lost.write('two')).rejects.toThrow('unsaved');

  const leaving = {
    ...storage,
    write: async (key: string, value: string) => {
      await storage.write(key, value);
      present = false;
    },
  };
  const left = createJournalRecord({ storage: leaving, key: 'k', check, unsaved });
  await expect(left.write('three')).rejects.toThrow('gone');
  await expect(record.remove()).rejects.toThrow('gone');
  expect(await storage.read('k')).toBe('three');
});

const refused = (status: number) => Object.assign(new Error(`refused ${status}`), { status });

test.each([
  ['a reply', { reply: 'ok' }, 'ok', 0],
  ['a reply to who has gone', { reply: 'ok', goes: true }, 'gone', 0],
  ['an expired session', { failure: refused(401) }, 'refused 401', 1],
  ['another refusal', { failure: refused(409) }, 'refused 409', 0],
  ['an expired session of who has gone', { failure: refused(401), goes: true }, 'gone', 0],
  [
    'the same, with the failure first',
    { failure: refused(401), goes: true, failureFirst: true },
    'refused 401',
    0,
  ],
])('%s', async (_, { reply, failure, goes, failureFirst }: Scene, outcome, reports) => {
  let present = true;
  let reported = 0;
  const scope = {
    check: () => {
      if (!present) throw new Error('gone');
    },
    onSessionExpired: () => {
      reported += 1;
    },
    failureFirst,
  };
  const answer = scopedRequest(scope, async () => {
    present = !goes;
    if (failure) throw failure;
    return reply;
  });
  expect(await answer.catch((error: Error) => error.message)).toBe(outcome);
  expect(reported).toBe(reports);
});

interface Scene {
  reply?: string;
  failure?: Error;
  goes?: boolean;
  failureFirst?: boolean;
}
