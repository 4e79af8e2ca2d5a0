import { createContext, useCallback, useContext, useMemo, useSyncExternalStore } from 'react';

import { useViewState } from '../../core/useController';
import { accessibility } from '../../platform/accessibility';
import { colourScheme } from '../../platform/colourScheme';
import { secureStore } from '../../platform/secureStore';
import { oncePer } from '../oncePer';
import type { SocialPalette } from '../tokens';
import { createAccessibilityFlags, type AndroidAccessibilityFlags } from './accessibilityFlags';
import {
  createAndroidAppearanceStore,
  type AndroidAppearanceSnapshot,
  type AndroidAppearanceStore,
} from './appearanceStore';
import { ANDROID_APPEARANCE_STORAGE_KEY, type AndroidAppearancePreferences } from './preferences';
import { resolveAndroidAppearance, type ResolvedAndroidAppearance } from './resolveAppearance';

export type AndroidAppearance = AndroidAppearanceSnapshot &
  ResolvedAndroidAppearance &
  Pick<AndroidAppearanceStore, 'update' | 'reload'>;

const storedAppearance = createAndroidAppearanceStore({
  read: () => secureStore.read(ANDROID_APPEARANCE_STORAGE_KEY),
  write: (text) => secureStore.write(ANDROID_APPEARANCE_STORAGE_KEY, text),
});

export const AndroidAppearanceStoreContext = createContext(storedAppearance);

/** At the start, so that the first page doesn't come up in one style and change to another. */
export const loadAndroidAppearance = (): Promise<void> => storedAppearance.hydrate();

const accessibilityFlags = createAccessibilityFlags(accessibility);

// All widgets share one resolution, so that styles can be kept by the palette's identity.
const resolvedWith = oncePer((flags: AndroidAccessibilityFlags) =>
  oncePer((preferences: AndroidAppearancePreferences) => resolveAndroidAppearance(preferences, flags)),
);
const resolved = (store: AndroidAppearanceStore) =>
  resolvedWith(accessibilityFlags.getSnapshot())(store.getSnapshot().preferences);

let pushedScheme: 'light' | 'dark' | null = null;

function pushColourScheme(store: AndroidAppearanceStore): void {
  if (!store.getSnapshot().loaded) return;
  const scheme = resolved(store).dark ? 'dark' : 'light';
  if (scheme === pushedScheme) return;
  pushedScheme = scheme;
  colourScheme.override(scheme);
}

function follow(store: AndroidAppearanceStore, listener: () => void): () => void {
  const stopStore = store.subscribe(() => {
    pushColourScheme(store);
    listener();
  });
  const stopFlags = accessibilityFlags.subscribe(listener);
  pushColourScheme(store);
  void store.hydrate();
  return () => {
    stopStore();
    stopFlags();
  };
}

/** The look alone: what draws with it isn't drawn again while a change of the settings is being saved. */
export function useResolvedAppearance(): ResolvedAndroidAppearance {
  const store = useContext(AndroidAppearanceStoreContext);
  const subscribe = useCallback((listener: () => void) => follow(store, listener), [store]);
  return useSyncExternalStore(subscribe, () => resolved(store));
}

export function useAndroidSocialColors(): SocialPalette {
  return useResolvedAppearance().palette;
}

/** The look together with the stored preferences, their state and the ways to change them. */
export function useAndroidAppearance(): AndroidAppearance {
  const store = useContext(AndroidAppearanceStoreContext);
  const look = useResolvedAppearance();
  const snapshot = useViewState(store);
  return useMemo(
    () => ({ ...snapshot, ...look, update: store.update, reload: store.reload }),
    [store, snapshot, look],
  );
}
