import { expect, test } from 'vitest';

import { resolvePlazaShareUrl, socialShareUrl } from './share/publicLinks';
import { androidSocialPrice, socialPriceLabel, socialTime } from './socialFormatters';

test.each([
  [{ diamondAmount: 1200, priceMinor: 990 }, '1,200 钻石'],
  [{ diamondAmount: 0, priceMinor: 990 }, '¥9.90'],
  [{ isPaid: true }, '付费内容'],
  [{ isPaid: false, diamondAmount: 1200 }, null],
  [{}, null],
])('%j costs %s', (price, label) => {
  expect(socialPriceLabel(price)).toBe(label);
});

test('times near and far', () => {
  const now = new Date(2026, 0, 3, 12).getTime();
  const minutesAgo = (minutes: number) => socialTime(new Date(now - minutes * 60_000).toISOString(), now);
  expect([0.99, 1, 61, 24 * 60 - 1, 24 * 60, 4 * 24 * 60, -5].map(minutesAgo)).toEqual([
    '刚刚',
    '1 分钟前',
    '1 小时前',
    '23 小时前',
    '1月2日',
    '2025年12月30日',
    '1月3日',
  ]);
  expect([socialTime(''), socialTime('soon'), socialTime(null)]).toEqual(['', '', '']);
});

const site = 'https://www.zentrova.example';

test.each([
  ['/posts/1', site, `${site}/posts/1`],
  [`${site}/courses/1/`, site, `${site}/courses/1/`],
  ['/posts/1/comments', site, null],
  ['/posts/1?from=app', site, null],
  ['/people/1', site, null],
  ['//www.zentrova.example/posts/1', site, null],
  ['/posts/ 1', site, null],
  ['https://elsewhere.example/posts/1', site, null],
  ['/posts/1', `${site}:8443`, null],
  ['/posts/1', '', null],
  [7, site, null],
])('the link %s under %j is shared as %s', (link, origin, shared) => {
  expect(resolvePlazaShareUrl(link, origin)).toBe(shared);
});

test('a link is shared only within its own site', () => {
  expect(socialShareUrl('/a', site)).toBe(`${site}/a`);
  for (const other of ['https://elsewhere.example/a', '/a?b', '/a#b', '', null]) {
    expect(socialShareUrl(other, site)).toBeNull();
  }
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
