import { expect, test } from 'vitest';

import { mergePageById, normalizePage, refreshFirstPageById, withPageParams } from './pages';
import { createScopedPageCache } from './scopedPageCache';

interface Item {
  id: string;
  text: string;
}
const items = (...texts: string[]): Item[] => texts.map((text) => ({ id: text.charAt(0), text }));
const texts = (list: Item[]) => list.map((item) => item.text).join(' ');
const identify = (item: Item) => item.id;

test('asks for a page after any query that the path has', () => {
  expect(withPageParams('/posts', 2)).toBe('/posts?page=2&pageSize=10');
  expect(withPageParams('/posts?kind=a', 0, 0)).toBe('/posts?kind=a&page=1&pageSize=1');
});

test('reads bare lists and half-filled pages', () => {
  expect(normalizePage(['a'], 3, 5)).toEqual({ items: ['a'], total: 1, page: 3, pageSize: 5 });
  const page = normalizePage({ items: ['a', 'b'], total: 'many', page: 0, pageSize: '20' });
  expect(page).toEqual({ items: ['a', 'b'], total: 2, page: 1, pageSize: 20 });
  expect(normalizePage(null)).toEqual({ items: [], total: 0, page: 1, pageSize: 10 });
});

test('no record appears twice', () => {
  const old = items('a1', 'b1', 'c1');
  expect(texts(mergePageById(old, items('b2', 'd1', 'd2'), identify))).toBe('a1 b2 c1 d2');
  expect(texts(refreshFirstPageById(old, items('d1', 'b2'), identify))).toBe('d1 b2 a1 c1');
});

test('the page cache drops what was set longest ago, and knows accounts apart', () => {
  const cache = createScopedPageCache<number>(2);
  cache.set('a', 'x', 1);
  cache.set('ab', 'x', 2);
  cache.set('a', 'x', 3);
  cache.set('a', 'y', 4);
  expect([cache.get('ab', 'x'), cache.get('a', 'x'), cache.get('a', 'y')]).toEqual([undefined, 3, 4]);

  cache.set('ab', 'x', 5);
  cache.clearAccount('a');
  expect([cache.get('a', 'y'), cache.get('ab', 'x')]).toEqual([undefined, 5]);
});
