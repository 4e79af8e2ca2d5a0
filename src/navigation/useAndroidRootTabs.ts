import { useCallback, useContext, useEffect } from 'react';

import { AndroidNavigationContext } from './navigationContext';
import type { AppScreen } from './routes';
import { useLatest } from './useLatest';

/**
 * Lets a swipe walk through a root screen's inner tabs. Answers the function that selects a tab:
 * it asks about unsaved edits first and yields false when the tab stays.
 */
export function useAndroidRootTabs(
  screen: AppScreen,
  current: number,
  count: number,
  select: (index: number) => boolean | Promise<boolean>,
  enabled = true,
  handlesPendingChanges = false,
): (index: number) => Promise<boolean> {
  const navigation = useContext(AndroidNavigationContext);
  const latest = useLatest({ current, count, select });
  useEffect(() => {
    if (!navigation || !enabled) return;
    return navigation.registerTabs({
      screen,
      handlesPendingChanges,
      current: () => latest.current.current,
      count: () => latest.current.count,
      select: (index) => latest.current.select(index),
    });
  }, [navigation, screen, enabled, handlesPendingChanges, latest]);
  return useCallback(
    async (index) => (navigation ? navigation.selectTab(screen, index) : latest.current.select(index)),
    [navigation, screen, latest],
  );
}
