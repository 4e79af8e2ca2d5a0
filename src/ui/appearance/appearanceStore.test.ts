/*
 * Tests the record reader and the store against a disk in memory. In manual mode its reads and
 * writes queue up, and the tests finish or fail them one by one to fix the order of events;
 * otherwise they complete at once. The store is hydrated before a test uses it, because it refuses
 * updates until then.
 */
import { describe, expect, test } from 'vitest';

import { createAndroidAppearanceStore } from './appearanceStore';
import { defaultAndroidAppearance, readAndroidAppearance } from './preferences';

const saveFailed = '外观设置未保存，已恢复上次设置，请重试。';
const readFailed = '外观偏好暂不能读取，原设置未改动，请重试。';

/** A disk whose reads and writes finish when the test says so, or at once. */
function createDisk(stored: string | null = null) {
  const disk = {
    stored,
    waiting: [] as { finish(): void; fail(): void }[],
    manual: false,
    // Entries stay in the list after they end, so waiting[1] is the second operation since manual
    // mode began.
    turn: () =>
      disk.manual
        ? new Promise<void>((finish, refuse) =>
            disk.waiting.push({ finish, fail: () => refuse(new Error('disk')) }),
          )
        : Promise.resolve(),
    async read() {
      // The text is taken before the wait, so a slow read returns what was stored when it began,
      // even if a write ends first.
      const found = disk.stored;
      await disk.turn();
      return found;
    },
    async write(text: string) {
      // The text is replaced after the wait, so a write that fails leaves the old one in place.
      await disk.turn();
      disk.stored = text;
    },
  };
  return disk;
}

async function openStore(stored?: string) {
  const disk = createDisk(stored);
  const store = createAndroidAppearanceStore(disk);
  // The disk isn't in manual mode yet, so this read completes without help from the test.
  await store.hydrate();
  return { disk, store };
}

const settled = () => new Promise((resolve) => setTimeout(resolve));

test.each([
  ['a missing record', null, defaultAndroidAppearance],
  ['missing and unknown fields', '{"style":"dark","old":1}', { ...defaultAndroidAppearance, style: 'dark' }],
  ['another schema', '{"schema":2}', 'Unsupported appearance record'],
  ['null', 'null', 'Invalid appearance record'],
  ['a list', '[]', 'Invalid appearance record'],
  ['an unknown style', '{"style":"sepia"}', 'Invalid appearance record'],
  ['too high a value', '{"transparency":101}', 'Invalid appearance record'],
  ['a fraction', '{"frostStrength":12.5}', 'Invalid appearance record'],
  ['a number as text', '{"transparency":"50"}', 'Invalid appearance record'],
  ['an empty text', '', 'JSON'],
])('%s is read as a record or refused', (_, stored, expected) => {
  const read = () => readAndroidAppearance(stored);
  // The expected value tells the kind of case: a string has to occur in the error's message, an
  // object has to equal the record.
  if (typeof expected === 'string') expect(read).toThrow(expected);
  else expect(read()).toEqual(expected);
});

describe('the appearance', () => {
  test('survives a restart', async () => {
    const { disk, store } = await openStore();
    const looks: string[] = [];
    store.subscribe(() =>
      looks.push(`${store.getSnapshot().preferences.style} ${store.getSnapshot().saving}`),
    );
    expect(await store.update({ style: 'light' })).toBe(true);
    // The new style shows while it's still being written; the second notification only ends the
    // saving.
    expect(looks).toEqual(['light true', 'light false']);
    expect(disk.stored).toBe(
      '{"schema":1,"style":"light","transparency":50,"frostStrength":50,"reduceMotion":false}',
    );

    const next = createAndroidAppearanceStore(disk);
    await next.hydrate();
    expect(next.getSnapshot()).toMatchObject({ preferences: { style: 'light' }, writable: true });
  });

  test('never overwrites a record that it cannot read, until reading succeeds', async () => {
    const { disk, store } = await openStore('{"style":"from a newer version"}');
    expect(store.getSnapshot()).toMatchObject({ loaded: true, writable: false, error: readFailed });
    expect(await store.update({ style: 'light' })).toBe(false);
    expect(disk.stored).toBe('{"style":"from a newer version"}');

    disk.stored = '{"style":"dark"}';
    store.reload();
    // reload gives back no promise, so the test lets the read run to its end before looking.
    await settled();
    expect(store.getSnapshot()).toMatchObject({ preferences: { style: 'dark' }, writable: true, error: '' });
  });

  test('goes back to what was stored when the last of several saves fails', async () => {
    const { disk, store } = await openStore();
    disk.manual = true;
    const first = store.update({ style: 'dark' });
    const second = store.update({ transparency: 80 });
    await settled();
    // Two updates were made but one write has reached the disk: the second waits for the first to
    // end.
    expect(disk.waiting).toHaveLength(1);
    disk.waiting[0]!.finish();
    await settled();
    disk.waiting[1]!.fail();
    expect(await Promise.all([first, second])).toEqual([true, false]);
    // The dark style was written by the first save and stays. Only the transparency goes back,
    // from 80 to the 50 in that record.
    expect(store.getSnapshot()).toMatchObject({
      preferences: { style: 'dark', transparency: 50 },
      saving: false,
      error: saveFailed,
    });
  });

  test('keeps the newest change when an earlier save fails', async () => {
    const { disk, store } = await openStore();
    disk.manual = true;
    const first = store.update({ style: 'dark' });
    const second = store.update({ transparency: 80 });
    await settled();
    disk.waiting[0]!.fail();
    await settled();
    disk.waiting[1]!.finish();
    expect(await Promise.all([first, second])).toEqual([false, true]);
    const preferences = { style: 'dark', transparency: 80 };
    expect(store.getSnapshot()).toMatchObject({ preferences, saving: false, error: '' });
    // The second write holds the whole record, so it also stores the dark style whose own write
    // failed.
    expect(JSON.parse(disk.stored!)).toMatchObject(preferences);
  });

  test('keeps a change that is made while the record is read again', async () => {
    const { disk, store } = await openStore();
    disk.manual = true;
    store.reload();
    const update = store.update({ style: 'light' });
    await settled();
    // Two operations wait here, the read begun by reload and the write of the update. The read
    // ends first, but finds that an update was made meanwhile and leaves the snapshot alone.
    for (const turn of disk.waiting) turn.finish();
    await update;
    expect(store.getSnapshot()).toMatchObject({ preferences: { style: 'light' }, saving: false });
  });

  // The cases are an unknown field, a field explicitly set to undefined, an unknown style and a
  // fraction.
  test.each([{ opacity: 1 }, { style: undefined }, { style: 'sepia' }, { transparency: 50.5 }])(
    'refuses the change %o',
    async (patch) => {
      const { store } = await openStore();
      const before = store.getSnapshot();
      expect(await store.update(patch as object)).toBe(false);
      // Compares identity, so a refused change may not publish even an equal copy.
      expect(store.getSnapshot()).toBe(before);
    },
  );
});
