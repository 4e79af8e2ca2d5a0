import { useLayoutEffect, useState, useSyncExternalStore } from 'react';

import { apiRequest, notifySessionExpiredFromExternal } from '../../core/api';
import { useViewState } from '../../core/useController';
import { useAndroidReturnScene } from '../../navigation/returnScene';
import { appLifecycle } from '../../platform/appLifecycle';
import { isInForeground } from '../../platform/foreground';
import { createSearch } from './createSearch';

/** The search behind its screen, for as long as the screen lives. */
export function useSearch(token: string) {
  const { visible, revision } = useAndroidReturnScene();
  const isLookedAt = useSyncExternalStore(appLifecycle.onState, isInForeground) && visible;
  const [search] = useState(() =>
    createSearch({
      token,
      request: apiRequest,
      onSessionExpired: notifySessionExpiredFromExternal,
    }),
  );
  const state = useViewState(search);
  useLayoutEffect(() => {
    if (isLookedAt) return search.open();
  }, [search, isLookedAt, revision]);
  return { search, state };
}
