/** A timer that is set for longer fires at once. */
export const LONGEST_TIMER_MS = 2 ** 31 - 1;

/** Calls back at this time, at once if it has passed, and however far ahead it lies. The answer calls it off. */
export function whenReached(time: number, callback: () => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  function check(): void {
    const left = time - Date.now();
    if (left > 0) timer = setTimeout(check, Math.min(left, LONGEST_TIMER_MS));
    else callback();
  }
  check();
  return () => clearTimeout(timer);
}
