import { useEffect, useState } from 'react';

import type { AppScreen } from './routes';
import { useAndroidPendingChanges } from './useAndroidPendingChanges';

/**
 * Declares unsaved edits for a screen whose own buttons ask before they leave it. The function that it answers
 * leaves after such a question, without the shell asking a second time.
 */
export function useAskedExit(screen: AppScreen, dirty: boolean, discard: () => void, blocked: boolean) {
  const [exit, setExit] = useState<{ go: () => void } | null>(null);
  useAndroidPendingChanges(screen, dirty && !exit, discard, blocked);
  useEffect(() => {
    if (!exit) return;
    exit.go();
    setExit(null);
  }, [exit]);
  return (go: () => void) => setExit({ go });
}
