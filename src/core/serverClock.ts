import { untilRestart } from '../platform/untilRestart';

/** How far the server's clock was ahead of the phone's at its last reply. */
const lead = untilRestart({ ms: 0, clear: () => void (lead.ms = 0) });

/** Takes the `Date` of a reply, which names the second that it was made in. */
export function followServerClock(date: string | null): void {
  const second = Date.parse(date ?? '');
  if (!Number.isNaN(second)) lead.ms = second + 1000 - Date.now();
}

/**
 * The time to hold against one that the server has written, since many a phone's own clock is wrong. Whatever a reply
 * says about now, this is never before the reply was made.
 */
export const serverNow = (): number => Date.now() + lead.ms;
