import { expect, test } from 'vitest';

import { createMemoryStore } from '../../platform/secureStore.node';
import { exclusive } from './exclusive';
import { createJournalRecord } from './journalRecord';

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
