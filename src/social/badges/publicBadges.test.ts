import { expect, test } from 'vitest';

import { communityRankingBadge, publicBadgesOf, publicCertificationItems } from './publicBadges';

const windowEnd = '2026-03-31T16:00:00Z';
const place = (kind: string, rank: unknown = 1) => ({ kind, rank, windowEnd });
const all = {
  checkedAt: '2026-01-01T00:00:00+08:00',
  publisherCertification: 'individual_business',
  communityOfficialRecommended: true,
  communityRankings: [place('bestseller', 3), place('active'), place('influence', 2), place('active')],
};

test('all facts at once, in their order', () => {
  const items = publicCertificationItems(all);
  expect(items.map(({ glyph, label }) => `${glyph} ${label}`)).toEqual([
    'enterprise 个体工商户认证',
    'official 官方认证',
    'gold 活跃榜第1名',
    'silver 影响力榜第2名',
    'bronze 畅销榜第3名',
  ]);
  expect(items[2]?.explanation).toBe('统计截至 2026-04-01 00:00（北京时间）。');
});

test.each([
  ['without a time', { checkedAt: undefined }, 0],
  ['with a time without zone', { checkedAt: '2026-01-01T00:00:00' }, 0],
  ['with a recommendation in words', { communityOfficialRecommended: 'true' }, 4],
  ['with an inherited certification', { publisherCertification: 'constructor' }, 4],
  ['with places that contradict each other', { communityRankings: [place('active'), place('active', 2)] }, 2],
  ['with rankings that are no list', { communityRankings: 'active' }, 2],
  [
    'with places that are none',
    { communityRankings: [null, place('active', '1'), place('influence', 4)] },
    2,
  ],
])('badges %s', (_, change, count) => {
  expect(publicCertificationItems({ ...all, ...change })).toHaveLength(count);
});

test('only three places have a medal, and only a known ranking', () => {
  expect([0, 1, 4, '1'].map((rank) => communityRankingBadge('active', rank, windowEnd)?.glyph)).toEqual([
    undefined,
    'gold',
    undefined,
    undefined,
  ]);
  expect(communityRankingBadge('toString', 1, windowEnd)).toBeNull();
  expect(communityRankingBadge('active', 1, 'yesterday')).toBeNull();
});

test('badges are looked for in any object', () => {
  expect([{ badges: all }, [], 3, 'x', null].map(publicBadgesOf)).toEqual([
    all,
    undefined,
    undefined,
    undefined,
    undefined,
  ]);
});
