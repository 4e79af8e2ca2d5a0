import { chance } from './chance';

export const HOUR_MS = 3_600_000;
export const DAY_MS = 24 * HOUR_MS;

/** A time as the server writes it. */
export const timeText = (ms: number): string => new Date(ms).toISOString();

/** When something happened in the last `days`: rather lately than long ago, and in one order at any hour. */
export const pastTime = (name: string, now: number, days: number): string =>
  timeText(now - chance(`time of ${name}`) ** 2 * days * DAY_MS);

/** The time of day in Beijing, `days` from now. */
export function timeInBeijing(now: number, days: number, clock: string): number {
  const date = timeText(now + days * DAY_MS + 8 * HOUR_MS).slice(0, 10);
  return Date.parse(`${date}T${clock}:00+08:00`);
}
