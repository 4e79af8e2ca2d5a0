import { useCallback } from 'react';

import { useLatest } from './useLatest';

/** One function for good, which calls that of the newest render. A `memo` component isn't drawn again for it. */
export function useSteadyCallback<Args extends unknown[], Result>(callback: (...args: Args) => Result) {
  const latest = useLatest(callback);
  return useCallback((...args: Args) => latest.current(...args), [latest]);
}
