/*
 * Checks the way from fen to shown text and from typed yuan back to fen, mostly at the edges: the
 * largest safe integer, the limits of each kind of amount, and text that is nearly well formed.
 */
import { expect, test } from 'vitest';

import {
  androidPriceRangeLabel,
  customRechargeMinor,
  parseWithdrawalYuan,
  serverMoney,
  withdrawalMinor,
  yuanToFen,
} from './money';

test.each([
  [0, '¥0.00'],
  [5, '¥0.05'],
  [12345, '¥123.45'],
  [Number.MAX_SAFE_INTEGER, '¥90071992547409.91'],
  [-1, '待服务端确认'],
  [1.5, '待服务端确认'],
  ['5', '待服务端确认'],
])('the server amount %j is %s', (minor, text) => {
  expect(serverMoney(minor)).toBe(text);
});

// A highest price of 0 gives null, and so does a reversed pair or a price that isn't a number.
test.each([
  [0, 0, null],
  [0, 9900, '免费起 · 最高 ¥99.00'],
  [1990, 1990, '¥19.90'],
  [500, 123456, '¥5.00–¥1234.56'],
  [900, 500, null],
  [-1, 500, null],
  [null, 500, null],
  ['100', 500, null],
])('prices from %s to %s', (lowest, highest, label) => {
  expect(androidPriceRangeLabel(lowest, highest)).toBe(label);
});

test.each<[string, number | null]>([
  ['1', 100],
  ['1000', 100000],
  ['1001', null],
  ['0', null],
  ['05', null],
  ['10.5', null],
  [' 10', null],
])('a recharge typed as %j', (text, minor) => {
  expect(customRechargeMinor(text)).toBe(minor);
});

// 90071992547409.91 yuan is exactly the largest safe integer in fen, so one fen more is refused.
// 99.99 is 9999 fen, just under the minimum of 10000.
test.each<[string, number | null]>([
  ['100', 10000],
  ['100.5', 10050],
  ['100.05', 10005],
  ['90071992547409.91', Number.MAX_SAFE_INTEGER],
  ['90071992547409.92', null],
  ['99.99', null],
  ['0100', null],
  ['100.', null],
  ['1e5', null],
])('a withdrawal typed as %j', (text, minor) => {
  expect(withdrawalMinor(text)).toBe(minor);
});

// 1.15 * 100 is slightly below 115 in floating point; joining the digits '1' and '15' gives
// exactly 115.
test.each<[string, number | null]>([
  ['0', 0],
  ['0.07', 7],
  ['1.15', 115],
  ['1000.00', 100_000],
  ['1000.01', null],
  ['1.234', null],
  ['.5', null],
  ['-1', null],
  ['1 ', null],
  ['', null],
])('a price of at most 1000 yuan typed as %j', (text, minor) => {
  expect(yuanToFen(text, { max: 100_000 })).toBe(minor);
});

test('the shared parser of withdrawals takes 13 digits at most', () => {
  expect(parseWithdrawalYuan('9999999999999.99')).toBe(999_999_999_999_999);
  expect(parseWithdrawalYuan('10000000000000')).toBeNull();
});
