import { expect, test } from 'vitest';

import { androidPriceRangeLabel, androidSocialPrice } from './priceLabels';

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

test.each([
  [{}, null],
  [null, null],
  [{ isPaid: false, priceMinor: 1990 }, null],
  [{ isPaid: null, priceMinor: 1990 }, null],
  [{ priceMinor: 1990, minPriceMinor: null }, '¥19.90'],
  [{ priceMinor: 0 }, null],
  [{ isPaid: true, diamondAmount: 1200, priceMinor: 12000 }, '1,200 钻石'],
  [{ isPaid: true, diamondAmount: '1200' }, '付费内容'],
  [{ minPriceMinor: 0, maxPriceMinor: 5000 }, '免费起 · 最高 ¥50.00'],
  [{ minPriceMinor: 0, maxPriceMinor: 0 }, null],
  [{ minPriceMinor: 800, maxPriceMinor: 5000, priceMinor: 5000 }, null],
  [{ isPaid: true, minPriceMinor: 800 }, '付费内容'],
  [{ minPriceMinor: 800, maxPriceMinor: 800, priceMinor: 800, diamondAmount: 8 }, '8 钻石'],
  [{ minPriceMinor: 800, maxPriceMinor: 900, priceMinor: 800, diamondAmount: 8 }, '¥8.00–¥9.00'],
])('the price line of %o', (metadata, line) => {
  expect(androidSocialPrice(metadata)).toBe(line);
});
