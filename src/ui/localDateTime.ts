import { readInstant } from '../core/dateTime';

/** A moment in the phone's own time zone. */
export interface LocalDateTime {
  year: number;
  /** 1 to 12 */
  month: number;
  day: number;
  hour: number;
  minute: number;
}

export function readLocalDateTime(instant: string): LocalDateTime | null {
  const date = readInstant(instant);
  return date && localFields(date);
}

function localFields(date: Date): LocalDateTime {
  return {
    year: date.getFullYear(),
    month: date.getMonth() + 1,
    day: date.getDate(),
    hour: date.getHours(),
    minute: date.getMinutes(),
  };
}

/** Null for a day or a local time that doesn't exist, such as one that a clock change skips. */
export function localDateTimeToIso(fields: LocalDateTime): string | null {
  const { year, month, day, hour, minute } = fields;
  const whole = [year, month, day, hour, minute].every(Number.isInteger);
  if (!whole || year < 100 || year > 9999) return null;
  const date = new Date(year, month - 1, day, hour, minute);
  const read = localFields(date);
  const exists = (Object.keys(read) as (keyof LocalDateTime)[]).every((name) => read[name] === fields[name]);
  return exists ? date.toISOString() : null;
}

export function formatLocalDateTime(instant: string): string {
  const fields = readLocalDateTime(instant);
  if (!fields) return '请选择开始时间';
  const { year, month, day } = fields;
  return `${year}年${month}月${day}日 ${twoDigits(fields.hour)}:${twoDigits(fields.minute)}（本地时间）`;
}

export const twoDigits = (value: number): string => String(value).padStart(2, '0');

/** Six weeks from Sunday on; days of other months stay empty. */
export function localCalendarDays(year: number, month: number): (number | null)[] {
  const firstWeekday = new Date(year, month - 1, 1).getDay();
  const days = daysIn(year, month);
  return Array.from({ length: 42 }, (_, cell) => {
    const day = cell - firstWeekday + 1;
    return day >= 1 && day <= days ? day : null;
  });
}

const daysIn = (year: number, month: number): number => new Date(year, month, 0).getDate();

/** The same day in the month before or after, or that month's last day. */
export function besideMonth(fields: LocalDateTime, step: 1 | -1): LocalDateTime {
  const first = new Date(fields.year, fields.month - 1 + step, 1);
  const year = first.getFullYear();
  const month = first.getMonth() + 1;
  if (year < 100 || year > 9999) return fields;
  return { ...fields, year, month, day: Math.min(fields.day, daysIn(year, month)) };
}
