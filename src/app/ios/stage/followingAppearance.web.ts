/*
 * Presents the iOS appearance store in the shape of Android's. It keeps no preferences of its own:
 * reads are converted from the iOS snapshot, and subscriptions, loading and updates go to the iOS
 * store.
 */
import type {
  AndroidAppearanceSnapshot,
  AndroidAppearanceStore,
} from '../../../ui/appearance/appearanceStore';
import type { IOSAppearanceState, IOSAppearanceStore } from '../../../ui/ios/appearanceStore';
import { oncePer } from '../../../ui/oncePer';

/**
 * The strength of the frost changes its name on the way, and writing is allowed once loading is
 * done. The error stays empty here; a failed update shows in the result of update instead.
 */
const asAndroid = oncePer(
  ({ preferences, loaded, saving }: IOSAppearanceState): AndroidAppearanceSnapshot => {
    const { style, transparency, frost, reduceMotion } = preferences;
    return {
      preferences: { schema: 1, style, transparency, frostStrength: frost, reduceMotion },
      loaded,
      saving,
      writable: loaded,
      error: '',
    };
  },
);

/** The widgets take their look from Android's store. With two stores, one change would put dark text on dark. */
export function followingAppearance(store: IOSAppearanceStore): AndroidAppearanceStore {
  return {
    getSnapshot: () => asAndroid(store.getSnapshot()),
    subscribe: store.subscribe,
    hydrate: store.load,
    reload: () => void store.retry(),
    // An absent frostStrength must not become a frost key set to undefined, which a merge could
    // write over the stored one. The result tells whether the store has no error afterwards.
    async update({ frostStrength: frost, ...patch }) {
      await store.update(frost === undefined ? patch : { ...patch, frost });
      return store.getSnapshot().error === null;
    },
  };
}
