import { useEffect, useState } from 'react';

/** Longer than the pause within a double tap, and enough to see what has changed under the finger. */
export const LOOK_MS = 300;

/**
 * Whether a person can have seen what is shown; false shows nothing. Until then a press was meant for what stood
 * there before.
 */
export function useSeen(shown: unknown): boolean {
  const [seen, setSeen] = useState<unknown>(false);
  useEffect(() => {
    const timer = setTimeout(() => setSeen(shown), shown === false ? 0 : LOOK_MS);
    return () => clearTimeout(timer);
  }, [shown]);
  return shown !== false && seen === shown;
}
