import { useLayoutEffect, useState, useSyncExternalStore } from 'react';

import { apiRequest, notifySessionExpiredFromExternal } from '../../core/api';
import { useAndroidReturnScene } from '../../navigation/returnScene';
import { appLifecycle } from '../../platform/appLifecycle';
import { createSearch } from './createSearch';

const isInForeground = () => (appLifecycle.state() ?? 'active') === 'active';

/** The search behind its screen, for as long as the screen lives. */
export function useSearch(token: string) {
  const { visible, revision } = useAndroidReturnScene();
  const isLookedAt = useSyncExternalStore(appLifecycle.onState, isInForeground) && visible;
  const [search] = useState(() =>
    createSearch({
      token,
      request: apiRequest,
      onSessionExpired: () => notifySessionExpiredFromExternal(),
    }),
  );
  const state = useSyncExternalStore(search.listen, search.getState);
  useLayoutEffect(() => {
    if (!isLookedAt) return;
    search.open();
    return search.close;
  }, [search, isLookedAt, revision]);
  return { search, state };
}
