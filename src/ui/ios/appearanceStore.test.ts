import { expect, test, vi } from 'vitest';

import { defaultIOSAppearance } from './appearancePreferences';
import { createAppearanceStore } from './appearanceStore';

const record = (changes: object) => JSON.stringify({ ...defaultIOSAppearance, ...changes });

async function loadedOn(stored: string | null) {
  const storage = { read: vi.fn(async () => stored), write: vi.fn(async (_text: string) => {}) };
  const store = createAppearanceStore(storage);
  await Promise.all([store.load(), store.load()]);
  return { store, ...storage };
}

test('a record is read once and tidied, and written in its own form', async () => {
  const { store, read, write } = await loadedOn(record({ transparency: 33.6, frost: -3, extra: 1 }));
  await store.load();
  expect([read.mock.calls.length, write.mock.calls.length]).toEqual([1, 0]);
  await store.update({ style: 'dark' });
  expect(write.mock.calls).toEqual([
    ['{"version":1,"style":"dark","transparency":34,"frost":0,"reduceMotion":false}'],
  ]);
});

test.each([
  '{',
  '',
  '[]',
  record({ version: 2 }),
  record({ transparency: '50' }),
  record({ reduceMotion: undefined }),
])('only a reset overwrites the unreadable %j', async (stored) => {
  const { store, write } = await loadedOn(stored);
  await store.update({ style: 'light' });
  await store.retry();
  expect(store.getSnapshot()).toMatchObject({
    preferences: defaultIOSAppearance,
    loaded: false,
    error: 'read',
  });
  expect(write).not.toHaveBeenCalled();
  await store.reset();
  expect(store.getSnapshot()).toMatchObject({ loaded: true, error: null });
  expect(write.mock.calls).toEqual([[record({})]]);
});

test('a failed read can be tried again', async () => {
  const { store, read } = await loadedOn('{');
  read.mockResolvedValue(record({ style: 'light' }));
  await store.retry();
  expect(store.getSnapshot()).toMatchObject({ preferences: { style: 'light' }, loaded: true, error: null });
});

test.each([{ frost: Number.NaN }, { style: undefined }])('the change %o is refused whole', async (patch) => {
  const { store } = await loadedOn(null);
  const before = store.getSnapshot();
  await expect(store.update({ transparency: 1, ...patch })).rejects.toThrow('Invalid appearance');
  expect(store.getSnapshot()).toBe(before);
});

test('of the changes made during a write only the last is written, and it hides that write’s failure', async () => {
  const { store, write } = await loadedOn(null);
  write.mockRejectedValueOnce(new Error('full'));
  const seen: unknown[] = [];
  store.subscribe(() => seen.push(store.getSnapshot().error ?? store.getSnapshot().saving));
  await Promise.all([1, 2, 250].map((frost) => store.update({ frost })));
  expect(write.mock.calls).toEqual([[record({ frost: 1 })], [record({ frost: 100 })]]);
  expect(seen).toEqual([true, true, true, false]);
});

test('a choice that couldn’t be written stays in force, and a retry writes it', async () => {
  const { store, write } = await loadedOn(null);
  write.mockRejectedValueOnce(new Error('full'));
  await store.update({ style: 'light' });
  expect(store.getSnapshot()).toMatchObject({
    preferences: { style: 'light' },
    saving: false,
    error: 'write',
  });
  await store.retry();
  expect(store.getSnapshot().error).toBeNull();
  expect(write.mock.calls).toEqual([[record({ style: 'light' })], [record({ style: 'light' })]]);
});
