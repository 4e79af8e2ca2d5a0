import { useCallback, useEffect, useRef, useState } from 'react';
import { nonpaymentError } from '../messages/nonpaymentError';

export interface NonpaymentOperation {
  /** Whether the screen is shown and still under the key that this function was made for. */
  isCurrent: () => boolean;
  /** Runs an operation unless one runs already. What it answers, or the sentence for its failure, is shown. */
  run: (operation: () => Promise<string | void>) => Promise<void>;
  busy: boolean;
  message: string;
}

/**
 * One operation at a time for a screen, with a line for its outcome. The key names what the operations belong
 * to: when it changes, nothing that was begun before shows any more.
 */
export function useNonpaymentOperation(key: string): NonpaymentOperation {
  const screen = useRef({ key, isShown: true, running: new Set<string>() }).current;
  screen.key = key;
  useEffect(() => {
    screen.isShown = true;
    return () => {
      screen.isShown = false;
    };
  }, [screen]);

  const [outcome, setOutcome] = useState({ key, busy: false, message: '' });
  const isCurrent = useCallback(() => screen.isShown && screen.key === key, [screen, key]);
  const run = useCallback(
    async (operation: () => Promise<string | void>) => {
      if (!isCurrent() || screen.running.has(key)) return;
      screen.running.add(key);
      setOutcome({ key, busy: true, message: '' });
      // Whatever the operation does, it ends here: a key left running would lock the screen.
      const outcomeOf = async () => (await operation()) ?? '';
      const message = await outcomeOf().catch(nonpaymentError);
      screen.running.delete(key);
      if (isCurrent()) setOutcome({ key, busy: false, message });
      // The screen may come back to this key and must not find it busy then.
      else setOutcome((shown) => (shown.key === key ? { key, busy: false, message: '' } : shown));
    },
    [screen, isCurrent, key],
  );
  const { busy, message } = outcome.key === key ? outcome : { busy: false, message: '' };
  return { isCurrent, run, busy, message };
}
