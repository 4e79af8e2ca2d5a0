import { createViewState } from '../../core/createViewState';
import { secureStore } from '../../platform/secureStore';
import type { AppearanceStorage } from '../appearance/appearanceStore';
import {
  defaultIOSAppearance,
  iosAppearanceKey,
  type IOSAppearancePreferences,
  parseAppearancePreferences,
} from './appearancePreferences';

export interface IOSAppearanceState {
  /** They are in force at once, also while they aren't stored. */
  readonly preferences: IOSAppearancePreferences;
  readonly loaded: boolean;
  readonly saving: boolean;
  readonly error: 'read' | 'write' | null;
}

export type IOSAppearanceStore = ReturnType<typeof createAppearanceStore>;

export function createAppearanceStore(storage: AppearanceStorage) {
  const { getSnapshot, subscribe, change } = createViewState<IOSAppearanceState>({
    preferences: { ...defaultIOSAppearance },
    loaded: false,
    saving: false,
    error: null,
  });
  const removals = new Map<() => void, () => void>();
  let loading: Promise<void> | null = null;
  let writing: Promise<void> | null = null;
  /** This is the newest change that no write has taken yet. */
  let pending: IOSAppearancePreferences | null = null;

  async function read(): Promise<void> {
    try {
      const preferences = parseAppearancePreferences(await storage.read());
      change({ preferences, loaded: true, saving: false, error: null });
    } catch {
      change({ error: 'read' });
    }
  }

  function load(): Promise<void> {
    if (getSnapshot().loaded) return Promise.resolve();
    return (loading ??= read().finally(() => (loading = null)));
  }

  async function writePending(): Promise<void> {
    while (pending) {
      const text = JSON.stringify(pending);
      pending = null;
      let error: IOSAppearanceState['error'] = null;
      try {
        await storage.write(text);
      } catch {
        error = 'write';
      }
      if (!pending) change({ saving: false, error });
    }
  }

  function write(): Promise<void> {
    return (writing ??= writePending().then(() => {
      writing = null;
      return pending ? write() : undefined;
    }));
  }

  /** Does nothing while the stored record is unknown or unreadable, so that it isn't overwritten. */
  async function update(patch: Partial<IOSAppearancePreferences>): Promise<void> {
    const { loaded, preferences } = getSnapshot();
    if (!loaded) return;
    pending = parseAppearancePreferences(JSON.stringify({ ...preferences, ...patch, version: 1 }));
    change({ preferences: pending, saving: true, error: null });
    await write();
  }

  return {
    getSnapshot,
    /** A listener is held once, however often it's given. */
    subscribe(listener: () => void): () => void {
      if (!removals.has(listener)) removals.set(listener, subscribe(listener));
      return () => {
        removals.get(listener)?.();
        removals.delete(listener);
      };
    },
    load,
    update,
    retry: (): Promise<void> => (getSnapshot().error === 'read' ? load() : update({})),
    /** Replaces even a record that couldn't be read. */
    async reset(): Promise<void> {
      if (loading) await loading;
      change({ loaded: true });
      await update(defaultIOSAppearance);
    },
  };
}

export const iosAppearanceStore = createAppearanceStore({
  read: () => secureStore.read(iosAppearanceKey),
  write: (text) => secureStore.write(iosAppearanceKey, text, 'whenUnlockedThisDeviceOnly'),
});
