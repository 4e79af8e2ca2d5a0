const UNKNOWN = '时间待确认';
const HOUR_MS = 3_600_000;
const DATE_TIME = /^(\d{4}-\d{2}-(\d{2}))T(\d{2}:\d{2})(:\d{2})?(?:\.\d+)?(Z|[+-]\d{2}:\d{2})?$/;

// Engines differ on 30 February and on long fractions, so neither is left to the date parser.
export function readInstant(value: unknown, mustBeComplete = false): Date | null {
  const match = typeof value === 'string' ? DATE_TIME.exec(value) : null;
  if (!match || (mustBeComplete && !(match[4] && match[5]))) return null;
  const [, date, day, minutes, seconds = ':00', zone = ''] = match;
  if (new Date(`${date}T00:00:00Z`).getUTCDate() !== Number(day)) return null;
  const instant = new Date(`${date}T${minutes}${seconds}${zone}`);
  return Number.isNaN(instant.getTime()) ? null : instant;
}

function write(year: number, month: number, day: number, hour: number, minute: number): string {
  const two = (part: number) => String(part).padStart(2, '0');
  return `${year}年${two(month)}月${two(day)}日 ${two(hour)}:${two(minute)}`;
}

/** Whether the date parser takes the text; for times of the server that are compared and not shown. */
export const isDateTime = (value: unknown): value is string =>
  typeof value === 'string' && !Number.isNaN(Date.parse(value));

/** Whether the date parser takes the time, and it begins with its date. */
export const isIsoDateTime = (value: unknown): value is string =>
  isDateTime(value) && /^\d{4}-\d{2}-\d{2}T/.test(value);

/** Date and time in the phone's own time zone. */
export function androidDateTime(value: unknown): string {
  const at = readInstant(value);
  if (!at) return UNKNOWN;
  return write(at.getFullYear(), at.getMonth() + 1, at.getDate(), at.getHours(), at.getMinutes());
}

/** The day in the phone's own time zone: 2026/5/1. */
export function shortDate(time: string): string {
  const day = new Date(time);
  return `${day.getFullYear()}/${day.getMonth() + 1}/${day.getDate()}`;
}

/** Date and time in Beijing, wherever the phone is. */
export function androidActivityDateTime(value: unknown): string {
  const instant = readInstant(value, true);
  if (!instant) return UNKNOWN;
  const at = new Date(instant.getTime() + 8 * HOUR_MS);
  const text = write(
    at.getUTCFullYear(),
    at.getUTCMonth() + 1,
    at.getUTCDate(),
    at.getUTCHours(),
    at.getUTCMinutes(),
  );
  return `${text}（北京时间）`;
}

/** Whether the time can be read and is still to come. */
export const isAhead = (time: unknown, now = Date.now()): time is string =>
  isDateTime(time) && Date.parse(time) > now;

/** The time so many hours after an instant, as the server takes it. */
export const hoursAfter = (instant: number, hours: number): string =>
  new Date(instant + hours * HOUR_MS).toISOString();
