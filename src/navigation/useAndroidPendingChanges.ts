import { useContext, useEffect } from 'react';

import { AndroidNavigationContext } from './navigationContext';
import type { AppScreen } from './routes';
import { useLatest } from './useLatest';

/**
 * Declares a screen's unsaved edits. While `dirty`, leaving asks first and then calls `discard`;
 * while `blocked`, the screen can't be left. A screen that navigates as its block ends gives a function. An expired
 * session doesn't ask. Where the screen has a draft on the phone, `keep` saves the edits there first.
 */
export function useAndroidPendingChanges(
  screen: AppScreen,
  dirty: boolean,
  discard: () => void,
  blocked: boolean | (() => boolean) = false,
  keep?: () => unknown,
): void {
  const navigation = useContext(AndroidNavigationContext);
  const latest = useLatest({ dirty, discard, blocked, keep });
  useEffect(() => {
    if (!navigation) return;
    let live = true;
    const remove = navigation.register({
      screen,
      dirty: () => live && latest.current.dirty,
      blocked: () => {
        const given = latest.current.blocked;
        return typeof given === 'function' ? given() : given;
      },
      discard: () => {
        if (live) latest.current.discard();
      },
      keep: () => latest.current.keep?.(),
    });
    return () => {
      live = false;
      remove();
    };
  }, [navigation, screen, latest]);
}
