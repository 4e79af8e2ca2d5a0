import { afterEach, expect, test, vi } from 'vitest';

import {
  androidActivityDateTime,
  androidDateTime,
  isDateTime,
  readInstant,
  shortBeijingDateTime,
  shortDateTime,
} from './dateTime';

afterEach(() => {
  vi.unstubAllEnvs();
  vi.unstubAllGlobals();
});

/** Like the phone's own, it counts on from a month, day or hour that doesn't exist. */
class PhoneDate extends Date {
  constructor(time: string) {
    super(PhoneDate.parse(time));
  }

  static override parse(text: string): number {
    const [year = NaN, month = 1, day = 1, hour = 0, minute = 0, second = 0] = text
      .match(/\d+/g)!
      .map(Number);
    return Date.UTC(year, month - 1, day, hour, minute, second);
  }
}

test.each([
  ['2031-13-05T00:00:00Z', false],
  ['2031-02-29T00:00:00Z', false],
  ['2031-2-30T00:00:00Z', false],
  ['2031-05-01T25:00Z', false],
  ['2031-05-01T10:60Z', false],
  ['2032-02-29T23:59:59.5Z', true],
  ['2031-12-31T24:00:00Z', true],
])('on the phone too, that %s exists is %s', (text, doesExist) => {
  vi.stubGlobal('Date', PhoneDate);
  expect([isDateTime(text), readInstant(text) !== null]).toEqual([doesExist, doesExist]);
});

test.each([
  ['Asia/Shanghai', '2025-03-07T01:05:00Z', '2025年03月07日 09:05'],
  ['UTC', '2025-03-07T01:05:00.123456Z', '2025年03月07日 01:05'],
  ['Asia/Shanghai', '2025-03-07T09:05', '2025年03月07日 09:05'],
  ['Asia/Shanghai', '2025-03-06T16:00:00Z', '2025年03月07日 00:00'],
  ['UTC', '2025-03-07', '时间待确认'],
  ['UTC', '2025-13-45T10:00:00Z', '时间待确认'],
  ['UTC', '2025-02-30T10:00:00Z', '时间待确认'],
  ['UTC', 1741309500000, '时间待确认'],
])('on a phone in %s, %s is %s', (zone, value, text) => {
  vi.stubEnv('TZ', zone);
  expect(androidDateTime(value)).toBe(text);
});

test.each([
  ['2025-12-31T16:30:00.5-00:00', '2026年01月01日 00:30（北京时间）'],
  ['2025-03-07T01:05:00+08:00', '2025年03月07日 01:05（北京时间）'],
  ['2025-03-07T09:05', '时间待确认'],
  [null, '时间待确认'],
])('an activity at %s starts in Beijing at %s', (value, text) => {
  vi.stubEnv('TZ', 'America/New_York');
  expect(androidActivityDateTime(value)).toBe(text);
});

test.each([
  ['UTC', '2026-01-02T00:05:00Z', '2026/1/2 00:05:00', '2026/1/2 08:05:00'],
  ['America/New_York', '2026-07-01T03:59:59.999Z', '2026/6/30 23:59:59', '2026/7/1 11:59:59'],
  ['Asia/Shanghai', '2025-12-31T16:00:00Z', '2026/1/1 00:00:00', '2026/1/1 00:00:00'],
  ['Asia/Shanghai', '', '时间待确认', '时间待确认'],
])('on a phone in %s, %s is %s, and %s in Beijing', (zone, time, here, inBeijing) => {
  vi.stubEnv('TZ', zone);
  expect([shortDateTime(time), shortBeijingDateTime(time)]).toEqual([here, inBeijing]);
});
