import { useContext, useEffect } from 'react';

import { AndroidNavigationContext } from './navigationContext';
import type { AppScreen } from './routes';
import { useLatest } from './useLatest';

/** While `active`, the back press and the back swipe call `handle` and the route stays. */
export function useAndroidLocalBack(screen: AppScreen, active: boolean, handle: () => void): void {
  const navigation = useContext(AndroidNavigationContext);
  const latest = useLatest({ active, handle });
  useEffect(
    () =>
      navigation?.registerLocalBack({
        screen,
        active: () => latest.current.active,
        handle: () => latest.current.handle(),
      }),
    [navigation, screen, latest],
  );
}
