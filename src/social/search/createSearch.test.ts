import { expect, test } from 'vitest';

import { apiRequest } from '../../core/api';
import { testReader } from '../../core/testing/replies';
import { connectSandbox } from '../../core/testing/sandbox';
import { areResultsShown, createSearch, isSearchUsable } from './createSearch';
import { readSearchPage } from './searchPage';

const id = '0b8f2c1e-7a53-4d0e-9c65-2f1d3a4b5c6d';
const question = { query: '读书', tab: 'post', page: 2 } as const;
const item = { kind: 'community', id, title: '城南读书会', excerpt: '' };
const page = { query: '读书', type: 'post', items: [item], total: 11, page: 2, pageSize: 10 };
testReader('a page of results', (reply) => readSearchPage(reply, question), page);

test.each([
  ['other words', { query: '读书 ' }],
  ['another kind', { type: 'all' }],
  ['another page', { page: 1 }],
  ['another size', { pageSize: 20 }],
  ['fewer results than it brings', { total: 0 }],
])('an answer for %s is refused', (_, more) => {
  expect(() => readSearchPage({ ...page, ...more }, question)).toThrow('搜索结果未能正确读取，请重试');
});

async function openSearch() {
  const sandbox = connectSandbox();
  const expired: string[] = [];
  const search = createSearch({
    token: await sandbox.signIn(),
    request: apiRequest,
    onSessionExpired: () => expired.push('expired'),
  });
  const close = search.open();
  const settled = async () => {
    await expect.poll(() => search.getSnapshot().loading || search.getSnapshot().loadingMore).toBe(false);
    return search.getSnapshot();
  };
  const find = (words: string) => {
    search.submit(words);
    return settled();
  };
  const asked = () =>
    sandbox.log.splice(0).map(({ query }) => Object.fromEntries(new URLSearchParams(query)));
  return { ...sandbox, search, close, settled, find, asked, expired };
}
const route = 'GET /search';

test('words are searched for without the blanks around them, from two letters on', async () => {
  const { search, find, asked } = await openSearch();
  expect(await find(' 书 ')).toMatchObject({ advice: '请输入 2 至 80 字关键词', query: '' });
  const { items } = await find(' 读书 ');
  expect(items).toHaveLength(10);
  expect(await find('书'.repeat(81))).toMatchObject({ advice: '请输入 2 至 80 字关键词', items });
  expect(await find('读书')).toMatchObject({ advice: '', count: 2 });
  search.clear();
  expect(search.getSnapshot()).toMatchObject({ query: '', items: [] });
  expect(asked()).toEqual([
    { q: '读书', type: 'all', page: '1', pageSize: '10' },
    { q: '读书', type: 'all', page: '1', pageSize: '10' },
  ]);
});

test('whoever comes back finds the same results, read again', async () => {
  const { search, close, settled, find, asked } = await openSearch();
  await find('一个');
  search.loadMore();
  const { items } = await settled();
  expect(items).toHaveLength(20);
  asked();

  close();
  search.open();
  expect(areResultsShown(search.getSnapshot()) || isSearchUsable(search.getSnapshot())).toBe(false);
  // Away again before it's all there: the next time it's still as deep.
  close();
  search.open();
  await settled();
  expect(areResultsShown(search.getSnapshot())).toBe(true);
  expect(search.getSnapshot().items).toEqual(items);
  expect(asked().map((question) => question.page)).toEqual(['1', '2']);
});

test('results that can’t be renewed stay hidden, and another search is free', async () => {
  const { search, close, settled, find, faults } = await openSearch();
  await find('一个');
  search.loadMore();
  await settled();
  close();
  faults.once(route, { late: 0 });
  faults.once(route, { refuse: 503 });
  search.open();
  expect(await settled()).toMatchObject({ isStale: true, error: '暂时无法加载，请稍后刷新重试' });
  search.choose('user');
  await settled();
  expect(areResultsShown(search.getSnapshot())).toBe(true);
});

test('an expired session is told once, and an answer that comes too late is not', async () => {
  const { search, close, find, faults, expired } = await openSearch();
  faults.once(route, { refuse: 401 });
  await find('读书');
  expect(expired).toHaveLength(1);
  faults.once(route, { refuse: 401 });
  search.submit('读书');
  close();
  await new Promise((done) => setTimeout(done, 20));
  expect(expired).toHaveLength(1);
});
