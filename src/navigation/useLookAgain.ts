import { useEffect, useRef } from 'react';

import { useIsShown } from './SceneLayer';
import { useLatest } from './useLatest';

/**
 * Calls back whenever the screen comes back on show. A tab and the page under a page stay mounted, and what they have
 * read may have been changed meanwhile, here or elsewhere.
 */
export function useLookAgain(look: () => unknown): void {
  const isShown = useIsShown();
  const wasShown = useRef(isShown);
  const latest = useLatest(look);
  useEffect(() => {
    if (isShown && !wasShown.current) void latest.current();
    wasShown.current = isShown;
  }, [isShown, latest]);
}
