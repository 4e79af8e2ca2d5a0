import { expect, test } from 'vitest';

import { testReader } from '../../core/testing/replies';
import { readPaidCapabilities } from './paidCapabilities';
import {
  matchesPaidPostAuthorReadback,
  paidPostAuthorPrice,
  paidPostDraftOf,
  readPaidPostAuthorWrite,
} from './paidPostAuthorRules';

test.each([
  ['0.01', 1, '0.01'],
  [' 12.5 ', 1250, '12.50'],
  ['1000', 100_000, '1000.00'],
])('the price %j is %i fen and comes back as %s', (typed, priceMinor, restored) => {
  expect(paidPostAuthorPrice(typed)).toBe(priceMinor);
  expect(paidPostDraftOf({ body: 'a', priceMinor }).price).toBe(restored);
});

test.each(['1000.01', '0.00', '01', '1.234', '12.', '-1'])('the price %j is refused', (typed) => {
  expect(() => paidPostAuthorPrice(typed)).toThrow('价格须为0.01至1000元，最多两位小数');
});

test('a read-back matches only the paid part that was sent', () => {
  const sent = { body: 'a', priceMinor: 1 };
  const held = {
    offerId: '11111111-1111-4111-8111-111111111111',
    unlocked: true,
    priceMinor: 1,
    protectedBody: 'a',
  };
  expect(matchesPaidPostAuthorReadback(held, sent)).toBe(true);
  expect(matchesPaidPostAuthorReadback(null)).toBe(true);
  expect(matchesPaidPostAuthorReadback(held)).toBe(false);
  expect(matchesPaidPostAuthorReadback(null, sent)).toBe(false);
  for (const change of [{ offerId: '1' }, { unlocked: false }, { priceMinor: 2 }, { protectedBody: 'b' }]) {
    expect(matchesPaidPostAuthorReadback({ ...held, ...change }, sent)).toBe(false);
  }
});

testReader('paid capabilities', readPaidCapabilities, {
  publishingEnabled: true,
  privateAttachmentsEnabled: false,
});
testReader('a paid part', readPaidPostAuthorWrite, { body: '正文', priceMinor: 100 });
