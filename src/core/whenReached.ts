import { serverNow } from './serverClock';

/** A timer that is set for longer fires at once. */
export const LONGEST_TIMER_MS = 2 ** 31 - 1;

/** Calls back at this time of the server's, at once if it has passed, however far ahead. The answer calls it off. */
export function whenReached(time: number, callback: () => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  // Counted down and not looked up again: somebody may set the phone's clock meanwhile.
  function wait(left: number): void {
    const step = Math.min(left, LONGEST_TIMER_MS);
    if (left > 0) timer = setTimeout(() => wait(left - step), step);
    else callback();
  }
  wait(time - serverNow());
  return () => clearTimeout(timer);
}
