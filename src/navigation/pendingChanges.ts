import { useCallback, useContext, useEffect } from 'react';

import { AndroidNavigationContext } from './navigationContext';
import type { AppScreen } from './routes';
import { useLatest } from './useLatest';

/**
 * Declares a screen's unsaved edits. While `dirty`, leaving asks first and then calls `discard`;
 * while `blocked`, the screen can't be left.
 */
export function useAndroidPendingChanges(
  screen: AppScreen,
  dirty: boolean,
  discard: () => void,
  blocked = false,
): void {
  const navigation = useContext(AndroidNavigationContext);
  const latest = useLatest({ dirty, discard, blocked });
  useEffect(() => {
    if (!navigation) return;
    let live = true;
    const remove = navigation.register({
      screen,
      dirty: () => live && latest.current.dirty,
      blocked: () => latest.current.blocked,
      discard: () => {
        if (live) latest.current.discard();
      },
    });
    return () => {
      live = false;
      remove();
    };
  }, [navigation, screen, latest]);
}

/** While `active`, the back press and the back swipe call `handle` and the route stays. */
export function useAndroidLocalBack(screen: AppScreen, active: boolean, handle: () => void): void {
  const navigation = useContext(AndroidNavigationContext);
  const latest = useLatest({ active, handle });
  useEffect(() => {
    if (!navigation) return;
    let live = true;
    const remove = navigation.registerLocalBack({
      screen,
      active: () => live && latest.current.active,
      handle: () => {
        if (live) latest.current.handle();
      },
    });
    return () => {
      live = false;
      remove();
    };
  }, [navigation, screen, latest]);
}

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
