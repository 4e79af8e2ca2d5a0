import { expect, test, vi } from 'vitest';

import { followServerClock, serverNow } from './serverClock';

const HOUR_MS = 3_600_000;
const START = Date.parse('2026-05-01T08:00:00Z');

/** Takes a reply that was asked for and received at these times of the phone's. Answers how old it seems then. */
function reply(sentAt: number, madeAt: number, receivedAt: number): number {
  vi.setSystemTime(receivedAt);
  followServerClock(new Date(madeAt).toUTCString(), sentAt);
  return serverNow() - madeAt;
}

test.each([-2000, -5 * 60_000, 20 * 60_000, 5 * HOUR_MS])(
  'a phone that is %i ms off takes the server’s time',
  (off) => {
    expect(reply(START + off, START + 300, START + off + 400)).toBeGreaterThanOrEqual(0);
    expect(serverNow() - START).toBeLessThan(1500);
    followServerClock(null, 0);
    followServerClock('soon', 0);
    expect(serverNow() - START).toBeLessThan(1500);
  },
);

test('the time never runs back, whenever in its second a reply was made and however long it was on its way', () => {
  const off = 5 * HOUR_MS;
  let last = 0;
  for (const [made, delay] of [
    [0, 0],
    [950, 50],
    [1950, 0],
    [2100, 7000],
    [9500, 100],
    [9999, 0],
  ] as const) {
    const now = reply(START + off + made, START + made, START + off + made + delay) + START + made;
    expect(now).toBeGreaterThanOrEqual(last);
    last = now;
  }
});

test.each([-5 * HOUR_MS, 5 * HOUR_MS])('a phone’s clock that is set by %i ms is followed again', (off) => {
  reply(START, START + 100, START + 200);
  const age = reply(START + off, START + 300, START + off + 400);
  expect(age).toBeGreaterThanOrEqual(0);
  expect(age).toBeLessThan(1500);
});
