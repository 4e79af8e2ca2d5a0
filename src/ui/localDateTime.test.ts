/*
 * Checks conversion between instants and local fields, and the month arithmetic of a calendar, in
 * one fixed time zone so that results don't depend on the machine.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';

import {
  besideMonth,
  formatLocalDateTime,
  localCalendarDays,
  localDateTimeToIso,
  readLocalDateTime,
} from './localDateTime';

// New York has clock changes, which the skipped hour below needs; in December it is five hours
// behind UTC.
beforeAll(() => void vi.stubEnv('TZ', 'America/New_York'));
afterAll(() => void vi.unstubAllEnvs());

const at = (year: number, month: number, day: number, hour = 0, minute = 0) => ({
  year,
  month,
  day,
  hour,
  minute,
});

test('a moment is shown and sent as the same instant', () => {
  expect(readLocalDateTime('2026-12-01T10:05:00.000Z')).toEqual(at(2026, 12, 1, 5, 5));
  expect(localDateTimeToIso(at(2026, 12, 1, 5, 5))).toBe('2026-12-01T10:05:00.000Z');
  expect(formatLocalDateTime('2026-12-01T10:05:00.000Z')).toBe('2026年12月1日 05:05（本地时间）');
  expect(formatLocalDateTime('')).toBe('请选择开始时间');
});

test.each(['2026-02-30T10:00:00Z', 'room 12'])('%s is no instant', (text) => {
  expect(readLocalDateTime(text)).toBeNull();
});

// `Date` would roll each of the first five over, such as 31 April to 1 May, so the fields read
// back differ. The last two fail before a date is built.
test.each([
  ['a time that the change to summer time skips', at(2026, 3, 8, 2, 30)],
  ['31 April', at(2026, 4, 31)],
  ['29 February of a common year', at(2026, 2, 29)],
  ['hour 24', at(2026, 1, 1, 24)],
  ['minute 60', at(2026, 1, 1, 0, 60)],
  ['the year 99', at(99, 1, 1)],
  ['half a day', at(2026, 1, 1.5)],
])('%s is no moment', (_, fields) => {
  expect(localDateTimeToIso(fields)).toBeNull();
});

// The last two rows would leave the years 100 to 9999, so the fields come back unchanged.
test.each([
  [at(2026, 3, 31), -1, at(2026, 2, 28)],
  [at(2026, 3, 31), 1, at(2026, 4, 30)],
  [at(2026, 12, 5), 1, at(2027, 1, 5)],
  [at(100, 1, 5), -1, at(100, 1, 5)],
  [at(9999, 12, 5), 1, at(9999, 12, 5)],
] as const)('%o, %i month on', (from, step, to) => {
  expect(besideMonth(from, step)).toEqual(to);
});

test('a calendar has six weeks from Sunday on and no days of other months', () => {
  const sunday = localCalendarDays(2026, 2);
  expect(sunday).toHaveLength(42);
  expect(sunday.slice(0, 2)).toEqual([1, 2]);
  expect(sunday.slice(27, 29)).toEqual([28, null]);
  // August 2026 starts on a Saturday, so cell 35 holds 35 - 6 + 1 = 30.
  expect(localCalendarDays(2026, 8).slice(35)).toEqual([30, 31, null, null, null, null, null]);
});
