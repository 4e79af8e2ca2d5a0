import { expect, test, vi } from 'vitest';

import { createMemoryStore } from '../../platform/secureStore.node';
import { is } from '../shape';
import { exclusive, exclusiveFreeEntry, queued, readFreeEntryWhenIdle } from './exclusive';
import { canonicalJson, textDigest } from './fingerprints';
import { createJournalRecord, createTypedRecord } from './journalRecord';
import {
  dottedCodePoints,
  hexCodePoints,
  hexFirstUnits,
  hexUnits,
  keySlug,
  underscored,
} from './keySpellings';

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

test.each(['first', 'second'])(
  'the %s of two tests that never end an operation finds its record free',
  async () => {
    const begun = vi.fn(() => new Promise(() => {}));
    void exclusive({ space: 'orders', key: 'a' }, busy, begun).catch(() => {});
    expect(begun).toHaveBeenCalledOnce();
  },
);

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

/** Operations that take a moment and note when they begin and end. */
function createSteps() {
  const seen: string[] = [];
  const step = (name: string) => async () => {
    seen.push(`${name} begins`);
    await new Promise((resolve) => setTimeout(resolve));
    seen.push(`${name} ends`);
    if (name === 'failing') throw new Error('lost');
  };
  return { seen, step };
}
const inOrder = (...names: string[]) => names.flatMap((name) => [`${name} begins`, `${name} ends`]);

test('reads wait for a free entry and for each other, and one who has left never runs', async () => {
  const { seen, step } = createSteps();
  let present = true;
  const outcomes = Promise.allSettled([
    exclusiveFreeEntry('k', step('failing')),
    readFreeEntryWhenIdle('k', () => true, step('first')),
    readFreeEntryWhenIdle('k', () => present, step('gone')),
    readFreeEntryWhenIdle('k', () => true, step('second')),
  ]);
  present = false;
  expect((await outcomes).map((one) => (one.status === 'rejected' ? one.reason.message : 'done'))).toEqual([
    'lost',
    'done',
    '账号、页面或前后台状态已变化，请查询原记录',
    'done',
  ]);
  expect(seen).toEqual(inOrder('failing', 'first', 'second'));
});

test('a queue keeps its order past a failure, and holds up no other record', async () => {
  const { seen, step } = createSteps();
  const lock = { space: 'drafts', key: 'a' };
  const all = Promise.allSettled(['failing', 'next'].map((name) => queued({ ...lock }, step(name))));
  expect(await queued({ ...lock, key: 'b' }, async () => [...seen])).toEqual(['failing begins']);
  await all;
  expect(seen).toEqual(inOrder('failing', 'next'));
});

const counter = {
  key: 'k',
  shape: is.exact({ count: is.integer(0) }).where(
    ({ count }) => count < 10,
    () => new Error('too many'),
  ),
  damaged: () => new Error('damaged'),
};

test.each(['', '{"count":', 'null', '{"count":-1}', '{"count":10}', '{"count":1,"more":null}'])(
  'the typed record %j is damaged and stays as it is',
  async (text) => {
    const storage = createMemoryStore();
    await storage.write('k', text);
    await expect(createTypedRecord({ ...counter, storage, unsaved: null }).read()).rejects.toThrow('damaged');
    expect(await storage.read('k')).toBe(text);
  },
);

test('a typed record stores nothing that it could not read, and reads back only when asked to', async () => {
  const storage = createMemoryStore();
  const record = createTypedRecord({ ...counter, storage, unsaved: null });
  await expect(record.write({ count: -1 })).rejects.toThrow('damaged');
  await expect(record.write({ count: 10 })).rejects.toThrow('too many');
  expect(await record.read()).toBeNull();
  await record.write({ count: 1 });
  expect(await record.read()).toEqual({ count: 1 });

  const locked = { ...storage, read: () => Promise.reject(new Error('locked')) };
  await createTypedRecord({ ...counter, storage: locked, unsaved: null }).write({ count: 2 });
  const careful = createTypedRecord({ ...counter, storage: locked, unsaved: () => new Error('unsaved') });
  await expect(careful.write({ count: 3 })).rejects.toThrow('locked');
  await expect(careful.read()).rejects.toThrow('locked');
});

test.each<[string, (text: string) => string]>([
  ['9612d4e2dd83dde00', (text) => hexUnits(text, 1)],
  ['09612d4e2dd83dde00', (text) => hexUnits(text, 2)],
  ['00090061002d4e2dd83dde00', (text) => hexUnits(text, 4)],
  ['00090061002d4e2dd83d', hexFirstUnits],
  ['00000900006100002d004e2d01f600', hexCodePoints],
  ['9.61.2d.4e2d.1f600', dottedCodePoints],
  ['_a-___', underscored],
  ['_09a-_E4_B8_AD_F0_9F_98_80', keySlug],
])('a key keeps the spelling %s', (spelt, spell) => {
  expect(spell('\ta-中😀')).toBe(spelt);
});

test('canonical JSON sorts members at every depth, numbers among them as texts', () => {
  const value = { b: [{ z: null, a: '"' }, undefined], 9: 1, 10: 2, B: true, absent: undefined };
  expect(canonicalJson(value)).toBe('{"10":2,"9":1,"B":true,"b":[{"a":"\\"","z":null},null]}');
  expect(() => canonicalJson({ a: { b: undefined } }, () => new Error('unwritable'))).toThrow('unwritable');
});

test('the digest of a text is that of its UTF-8 bytes', () => {
  expect(textDigest('中文')).toBe('72726d8818f693066ceb69afa364218b692e62ea92b385782363780f47529c21');
});
