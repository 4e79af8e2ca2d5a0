import { serverNow } from './serverClock';

const UNKNOWN = '时间待确认';
const MINUTE_MS = 60_000;
const HOUR_MS = 60 * MINUTE_MS;
const DATE_TIME = /^(\d{4}-\d{2}-\d{2}T\d{2}:\d{2})(:\d{2})?(?:\.\d+)?(Z|[+-]\d{2}:\d{2})?$/;
const WRITTEN = /^(\d{4}-\d{2}-\d{2})(?:[T ](\d{2}:\d{2})(:\d{2})?)?/;

/**
 * Whether calendar and clock have what is written. The phone's date parser counts a 13th month on into next year, and
 * takes one digit for two.
 */
function exists(text: string): boolean {
  const inTwoDigits = text.replace(/(?<!\d)\d(?!\d)/g, '0$&');
  const [, day, minutes = '00:00', seconds = ':00'] = WRITTEN.exec(inTwoDigits) ?? [];
  const written = `${day}T${minutes.replace('24:00', '00:00')}${seconds}`;
  return !day || String(new Date(`${written}Z`).toJSON()).startsWith(written);
}

// Engines differ on long fractions, so they aren't left to the date parser.
export function readInstant(value: unknown, mustBeComplete = false): Date | null {
  const match = typeof value === 'string' ? DATE_TIME.exec(value) : null;
  if (!match || !exists(match[0]) || (mustBeComplete && !(match[2] && match[3]))) return null;
  const [, minutes, seconds = ':00', zone = ''] = match;
  const instant = new Date(`${minutes}${seconds}${zone}`);
  return isReadable(instant) ? instant : null;
}

// Both answer a date whose UTC fields are what a clock there shows. `Intl` would follow the phone's language.
const onPhone = (at: Date) => new Date(at.getTime() - at.getTimezoneOffset() * MINUTE_MS);
const inBeijing = (at: Date) => new Date(at.getTime() + 8 * HOUR_MS);

const isReadable = (at: Date) => !Number.isNaN(at.getTime());
const timeOf = (clock: Date) => clock.toISOString().slice(-13, -5);
const dayOf = (clock: Date) => `${clock.getUTCFullYear()}/${clock.getUTCMonth() + 1}/${clock.getUTCDate()}`;

function inWords(clock: Date): string {
  const two = (part: number) => String(part).padStart(2, '0');
  const day = `${clock.getUTCFullYear()}年${two(clock.getUTCMonth() + 1)}月${two(clock.getUTCDate())}日`;
  return `${day} ${timeOf(clock).slice(0, 5)}`;
}

function inNumbers(time: string | Date, clockOf: (at: Date) => Date): string {
  const at = new Date(time);
  return isReadable(at) ? `${dayOf(clockOf(at))} ${timeOf(clockOf(at))}` : UNKNOWN;
}

/** Whether the date parser takes the text, and such a time exists. */
export const isDateTime = (value: unknown): value is string =>
  typeof value === 'string' && !Number.isNaN(Date.parse(value)) && exists(value);

/** The same for a time that begins with its date. */
export const isIsoDateTime = (value: unknown): value is string =>
  isDateTime(value) && /^\d{4}-\d{2}-\d{2}T/.test(value);

/** Date and time in the phone's own time zone. */
export function androidDateTime(value: unknown): string {
  const at = readInstant(value);
  return at ? inWords(onPhone(at)) : UNKNOWN;
}

/** The day in the phone's own time zone: 2026/5/1. */
export const shortDate = (time: string): string => dayOf(onPhone(new Date(time)));

/** The same with the time of day: 2026/5/1 18:00:00. */
export const shortDateTime = (time: string | Date): string => inNumbers(time, onPhone);

/** `shortDateTime` in Beijing, wherever the phone is. */
export const shortBeijingDateTime = (time: string): string => inNumbers(time, inBeijing);

/** Date and time in Beijing, wherever the phone is. */
export function androidActivityDateTime(value: unknown): string {
  const instant = readInstant(value, true);
  if (!instant) return UNKNOWN;
  return `${inWords(inBeijing(instant))}（北京时间）`;
}

/** Whether the time can be read and is still to come. */
export const isAhead = (time: unknown, now = serverNow()): time is string =>
  isDateTime(time) && Date.parse(time) > now;

/** The time so many hours after an instant, as the server takes it. */
export const hoursAfter = (instant: number, hours: number): string =>
  new Date(instant + hours * HOUR_MS).toISOString();
