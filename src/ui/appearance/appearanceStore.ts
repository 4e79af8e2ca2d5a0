/*
 * Holds the appearance preferences and saves them as JSON text. An update shows in the snapshot at
 * once, and its write queues behind earlier ones; if the newest write fails, the snapshot returns
 * to committed, the last record read or written. Updates are numbered so that only the newest ends
 * the saving state and a slow read can't replace a newer change. Updates are refused until hydrate
 * has read a valid record.
 */
import { createViewState } from '../../core/createViewState';
import {
  checkedAndroidAppearance,
  defaultAndroidAppearance,
  readAndroidAppearance,
  type AndroidAppearancePreferences,
} from './preferences';

export interface AndroidAppearanceSnapshot {
  readonly preferences: AndroidAppearancePreferences;
  readonly loaded: boolean;
  readonly saving: boolean;
  /** False until a stored record could be read: what can't be read is never overwritten. */
  readonly writable: boolean;
  readonly error: string;
}

export type AndroidAppearancePatch = Partial<Omit<AndroidAppearancePreferences, 'schema'>>;

export interface AndroidAppearanceStore {
  getSnapshot: () => AndroidAppearanceSnapshot;
  subscribe: (listener: () => void) => () => void;
  hydrate: () => Promise<void>;
  /** Reads again; ignored while something is being read or written. */
  reload: () => void;
  /** True when the change was written, false when it was refused or its write failed. */
  update: (patch: AndroidAppearancePatch) => Promise<boolean>;
}

export interface AppearanceStorage {
  read(): Promise<string | null | undefined>;
  write(text: string): Promise<void>;
}

const editable = ['style', 'transparency', 'frostStrength', 'reduceMotion'];

function patched(
  preferences: AndroidAppearancePreferences,
  patch: AndroidAppearancePatch,
): AndroidAppearancePreferences | null {
  // An explicit undefined would override the present value in the spread and then be filled with
  // the default: a style of undefined would turn dark into goldglass.
  const sound = Object.entries(patch).every(([key, value]) => editable.includes(key) && value !== undefined);
  if (!sound) return null;
  try {
    return checkedAndroidAppearance({ ...preferences, ...patch });
  } catch {
    return null;
  }
}

export function createAndroidAppearanceStore(storage: AppearanceStorage): AndroidAppearanceStore {
  const { getSnapshot, subscribe, change } = createViewState<AndroidAppearanceSnapshot>({
    preferences: defaultAndroidAppearance,
    loaded: false,
    saving: false,
    writable: false,
    error: '',
  });
  let committed = defaultAndroidAppearance;
  let hydration: Promise<void> | null = null;
  let reading = false;
  let latestUpdate = 0;
  let writes: Promise<unknown> = Promise.resolve();

  async function readStored(): Promise<void> {
    const updateBefore = latestUpdate;
    let result: Partial<AndroidAppearanceSnapshot>;
    reading = true;
    try {
      const preferences = readAndroidAppearance(await storage.read());
      result = { preferences, writable: true, error: '' };
    } catch {
      result = { writable: false, error: '外观偏好暂不能读取，原设置未改动，请重试。' };
    }
    reading = false;
    // An update made during a reload is newer than what was read, and its own write settles the snapshot.
    if (latestUpdate !== updateBefore) return;
    // After a failed read the preferences and committed stay as they were; only writing is closed
    // and the error shown.
    if (result.preferences) committed = result.preferences;
    change({ ...result, loaded: true, saving: false });
  }

  // Callers share one read until reload clears the promise. It resolves even when the read fails,
  // as the error goes into the snapshot.
  function hydrate(): Promise<void> {
    hydration ??= readStored();
    return hydration;
  }

  async function update(patch: AndroidAppearancePatch): Promise<boolean> {
    const { preferences: before, loaded, writable } = getSnapshot();
    const preferences = patched(before, patch);
    if (!loaded || !writable || !preferences) return false;
    latestUpdate += 1;
    const thisUpdate = latestUpdate;
    change({ preferences, saving: true, error: '' });
    const write = writes.then(() => storage.write(JSON.stringify(preferences)));
    // The queue continues from a promise that can't reject; otherwise one failed write would make
    // then skip all later ones.
    writes = write.catch(() => undefined);
    try {
      await write;
    } catch {
      // When an older write fails, the newer update was built on this change and its write is
      // still to come, so the snapshot waits for that.
      if (thisUpdate === latestUpdate)
        change({ preferences: committed, saving: false, error: '外观设置未保存，已恢复上次设置，请重试。' });
      return false;
    }
    // Set for older updates too, so that a later failure goes back to this record and not to one
    // before it.
    committed = preferences;
    if (thisUpdate === latestUpdate) change({ saving: false, error: '' });
    return true;
  }

  return {
    getSnapshot,
    subscribe,
    hydrate,
    reload() {
      // A read begun during a write could return the old text, and the check on latestUpdate would
      // miss it because the update came before the read.
      if (getSnapshot().saving || reading) return;
      hydration = null;
      void hydrate();
    },
    update,
  };
}
