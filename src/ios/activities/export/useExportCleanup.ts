import { useCallback, useEffect, useState } from 'react';

import type { Lease } from '../../../core/currentness/useLease';
import { cleanupActivityExportFiles } from './activityExportFiles';

/** Clears old export files away at the start of each stay. Nothing may be exported while one is left. */
export function useExportCleanup({ isCurrent }: Lease) {
  const [cleaning, setCleaning] = useState(true);
  const [failed, setFailed] = useState(false);

  const cleanExportFiles = useCallback(async () => {
    if (!isCurrent()) return;
    setCleaning(true);
    const [{ status }] = await Promise.allSettled([cleanupActivityExportFiles()]);
    if (!isCurrent()) return;
    setFailed(status === 'rejected');
    setCleaning(false);
  }, [isCurrent]);
  useEffect(() => void cleanExportFiles(), [cleanExportFiles]);

  return { cleaning, failed, cleanExportFiles, onFileLeft: () => setFailed(true) };
}
