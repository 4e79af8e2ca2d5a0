import { useEffect } from 'react';

import { useLatest } from './useLatest';

/**
 * Tells a panel's host that it's busy or has unsaved input: when it opens, at each change, and "no" when it goes,
 * so that no host waits for a panel that isn't there.
 */
export function useReported(flag: boolean, onChange?: (flag: boolean) => void): void {
  const report = useLatest(onChange);
  useEffect(() => {
    report.current?.(flag);
  }, [report, flag]);
  useEffect(() => () => report.current?.(false), [report]);
}
