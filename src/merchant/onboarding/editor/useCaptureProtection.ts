import { useEffect, useState } from 'react';

import { queued } from '../../../core/journal/exclusive';
import { captureGuard } from '../../../platform/captureGuard';

export type Protection = 'asked' | 'confirmed' | 'refused';

/** Keeps the screen from being captured for as long as the caller is shown. */
export function useCaptureProtection(key: string): Protection {
  const [protection, setProtection] = useState<Protection>('asked');
  useEffect(() => {
    // The next editor has the same key, so a late release of this one would take its protection away.
    const inTurn = (call: () => Promise<void>) => queued({ space: 'capture', key }, call);
    let isShown = true;
    const tell = (answer: Protection) => () => isShown && setProtection(answer);
    inTurn(() => captureGuard.prevent(key)).then(tell('confirmed'), tell('refused'));
    return () => {
      isShown = false;
      inTurn(() => captureGuard.allow(key)).catch(() => undefined);
    };
  }, [key]);
  return protection;
}
