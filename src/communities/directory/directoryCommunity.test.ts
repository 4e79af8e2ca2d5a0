import { expect, test } from 'vitest';

import { joinFeeText, matchesFilter, readDirectoryCommunity } from './directoryCommunity';

const community = readDirectoryCommunity({
  id: 'c',
  numericId: 3120,
  name: '城南读书会',
  description: 'Tea and books',
  memberCount: 12,
  joinFeeMinor: 0,
})!;

test.each([
  ['', true],
  [' 12 ', true],
  ['读书', true],
  ['TEA', true],
  ['3121', false],
  ['咖啡', false],
])('the filter %j fits: %s', (typed, fits) => {
  expect(matchesFilter(community, typed)).toBe(fits);
});

test('fees are shown in whole yuan', () => {
  expect([0, -5, 149, 150, 250, 9900].map(joinFeeText)).toEqual(['免费', '免费', '¥1', '¥2', '¥3', '¥99']);
});
