import { expect, test } from 'vitest';

import { testReader } from '../../../core/testing/replies';
import { validateIOSDiamondCatalogue } from './diamondCatalogue';

const packs = ['a', 'b', 'c', 'd'].map((id) => ({
  id,
  name: '钻石',
  active: true,
  developmentDefault: false,
  storeEnvironment: 'sandbox',
  iosProductId: `com.example_shop.${id}`,
  priceMinor: 600,
  diamondAmount: 420,
}));
const withLast = (change: object) => [...packs.slice(0, 3), { ...packs[3], ...change }];

testReader('the test packs', (reply) => validateIOSDiamondCatalogue(reply), packs);

test.each([
  ['three packs', packs.slice(1)],
  ['five packs', [...packs, { ...packs[0], id: 'e', iosProductId: 'com.e' }]],
  ['an id twice', withLast({ id: 'a' })],
  ['a product twice', withLast({ iosProductId: packs[0]!.iosProductId })],
  ['an inactive pack', withLast({ active: false })],
  ['a default for development', withLast({ developmentDefault: true })],
  ['a pack for production', withLast({ storeEnvironment: 'production' })],
  ['a free pack', withLast({ priceMinor: 0 })],
  ['a placeholder', withLast({ iosProductId: 'com.INVALID' })],
])('a catalogue with %s is refused', (_, reply) => {
  expect(() => validateIOSDiamondCatalogue(reply)).toThrow('Sandbox 套餐目录未就绪，已停止购买');
});

test('a catalogue holds for its own environment alone', () => {
  expect(validateIOSDiamondCatalogue(packs)).toBe(packs);
  expect(() => validateIOSDiamondCatalogue(packs, 'production')).toThrow(
    '正式 App Store 套餐目录未就绪，已停止购买',
  );
  const staged = packs.map((pack) => ({ ...pack, storeEnvironment: 'staging' }));
  expect(() => validateIOSDiamondCatalogue(staged, 'staging')).toThrow('Sandbox 套餐目录未就绪，已停止购买');
});
