import { useContext, useEffect } from 'react';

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
