import { systemClock } from '../platform/clock';
import { untilRestart } from '../platform/untilRestart';

/** How far the server's clock is ahead of the phone's. */
const lead = untilRestart({ ms: 0, clear: () => void (lead.ms = 0) });

/**
 * Takes the `Date` of a reply, which names the second that it was made in, somewhere between the request and now.
 * A reply that was long on its way knows less than an earlier one, so it only corrects what it proves wrong.
 */
export function followServerClock(date: string | null, sentAt: number): void {
  const secondEnd = Date.parse(date ?? '') + 1000;
  if (Number.isNaN(secondEnd)) return;
  const least = secondEnd - systemClock.now();
  // With a second to spare, the time runs back only where the phone's clock was set.
  const most = secondEnd + 1000 - sentAt;
  if (lead.ms < least || lead.ms > most) lead.ms = least;
}

/**
 * The time to hold against one that the server has written, since many a phone's own clock is wrong. Whatever a reply
 * says about now, this is never before the reply was made.
 */
export const serverNow = (): number => systemClock.now() + lead.ms;

/** One of the server's times on the phone's own clock, for what can only ask that one. */
export const phoneTimeOf = (serverTime: number): number => serverTime - lead.ms;
