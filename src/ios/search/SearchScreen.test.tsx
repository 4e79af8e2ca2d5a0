import { render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { press, type } from '../../core/testing/hands';
import { drawLowRows } from '../../core/testing/lowRows';
import { connectSandbox } from '../../core/testing/sandbox';
import { watchSessionExpiry } from '../../core/testing/watchSessionExpiry';
import { SearchScreen } from './SearchScreen';

drawLowRows();

const FIELD = '搜索内容、社群与用户';

async function openSearch() {
  const sandbox = connectSandbox();
  const navigate = vi.fn();
  const access = {
    userId: sandbox.world.accounts.lin.id,
    contextVersion: '1',
    currentCommunity: null,
    communities: [],
  };
  render(<SearchScreen token={await sandbox.signIn()} access={access} navigate={navigate} />);
  await screen.findByText('热门搜索');
  return { ...sandbox, navigate };
}

test('a popular term is searched, a tab narrows it, and the term is then among the recent ones', async () => {
  const { navigate, sent } = await openSearch();
  await press('读书');
  expect(screen.queryByText('热门搜索')).toBeNull();
  await press(screen.getByRole('tab', { name: '搜索活动' }));
  await press((await screen.findAllByTestId('search-result'))[0]!);
  expect(navigate).toHaveBeenCalledExactlyOnceWith('activityDetail', expect.any(String));
  await press(screen.getByRole('button', { name: '搜索' }));
  await screen.findAllByTestId('search-result');
  expect(sent('GET /search').map(({ query }) => new URLSearchParams(query).get('type'))).toEqual([
    'all',
    'activity',
    'activity',
  ]);
  type(FIELD, ' ');
  await screen.findByText('1289 次搜索');
  expect(screen.getByTestId('recent-searches').textContent).toMatch(/^读书旧书店/);
});

test('one letter isn’t sent, and a 401 ends the session and can be retried', async () => {
  const { faults, sent } = await openSearch();
  const expired = watchSessionExpiry();
  type(FIELD, ' 书 ');
  await press(screen.getByRole('button', { name: '搜索' }));
  screen.getByText('请输入 2 至 80 字关键词');
  expect(sent('GET /search')).toEqual([]);
  faults.once('GET /search', { refuse: 401 });
  type(FIELD, '没有这个词');
  await press(screen.getByRole('button', { name: '搜索' }));
  await press('重新搜索');
  await screen.findByText('没有找到匹配结果');
  expect(expired).toHaveBeenCalledOnce();
});

test('the end of the results tells why no more has come, and asks again', async () => {
  const { faults } = await openSearch();
  const page = (first: number, last: number) => {
    const items = Array.from({ length: last - first + 1 }, (_, at) => {
      return { kind: 'post', id: `p${first + at}`, title: `第 ${first + at} 篇`, excerpt: '' };
    });
    return { answer: JSON.stringify({ items, total: 12 }) };
  };
  [page(1, 10), { refuse: 503 }, page(11, 12)].forEach((fault) => faults.once('GET /search', fault));
  await press('读书');
  const reason = await screen.findByText('暂时无法加载，请稍后刷新重试');
  const last = screen.getByText('第 10 篇');
  expect(last.compareDocumentPosition(reason)).toBe(Node.DOCUMENT_POSITION_FOLLOWING);
  await press('重新加载');
  await screen.findByText('第 12 篇');
});

test('the history stays until its clearing is confirmed', async () => {
  const { faults } = await openSearch();
  faults.once('DELETE /search/history', { change: 'count', to: null });
  await press('清除最近搜索');
  await screen.findByText('暂时无法确认清除结果，请重新加载后查看');
  screen.getByText('旧书店');
  await press('清除最近搜索');
  await screen.findByText('最近搜索已清除');
  expect(screen.queryByText('旧书店')).toBeNull();
});
