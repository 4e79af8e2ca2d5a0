import { expect, test, vi } from 'vitest';

import type { Fault } from '../../../sandbox/faults';
import { apiRequest } from '../../core/api';
import { connectSandbox } from '../../core/testing/sandbox';
import { createCommunityRankings } from './createCommunityRankings';

const ROUTE = 'GET /communities/rankings';

async function openRankings() {
  const sandbox = connectSandbox();
  const token = await sandbox.signIn();
  const rankings = createCommunityRankings(apiRequest);
  const settled = () =>
    vi.waitFor(() => {
      const { isRefreshing, isLoadingMore } = rankings.getSnapshot();
      expect([isRefreshing, isLoadingMore]).toEqual([false, false]);
      return rankings.getSnapshot();
    });
  rankings.open(token);
  await settled();
  return { ...sandbox, rankings, settled };
}

test('further pages are of the same days as the first', async () => {
  const { rankings, settled, log } = await openRankings();
  const { windowEnd, total } = rankings.getSnapshot().ranking!;
  rankings.loadMore();
  rankings.loadMore();
  const { ranking } = await settled();
  expect(ranking?.entries.map(({ rank }) => rank)).toEqual(Array.from({ length: total }, (_, i) => i + 1));
  expect(log.map(({ query }) => query)).toEqual([
    '?kind=active&page=1&pageSize=10',
    `?kind=active&page=2&pageSize=10&windowEnd=${encodeURIComponent(windowEnd)}`,
  ]);
  rankings.loadMore();
  expect(log).toHaveLength(2);
});

test.each<[string, Fault, string]>([
  ['other days', { change: 'window.endedAt', to: '2026-01-01T00:00:00Z' }, '排行榜已更新，请刷新后查看'],
  ['another method', { change: 'metricVersion', to: 'community-ranking-v2' }, '排行榜已更新，请刷新后查看'],
  ['another kind', { change: 'items.0.kind', to: 'influence' }, '排行榜已更新，请刷新后查看'],
  ['another total', { change: 'total', to: 99 }, '排行榜内容已更新，请刷新后查看'],
  ['no page', { answer: 'null' }, '暂时无法加载，请稍后刷新重试'],
])('a further page with %s leaves what was there', async (_, fault, sentence) => {
  const { rankings, settled, faults } = await openRankings();
  faults.once(ROUTE, fault);
  rankings.loadMore();
  const { ranking, moreError } = await settled();
  expect([moreError, ranking?.entries.length]).toEqual([sentence, 10]);
  rankings.loadMore();
  expect((await settled()).ranking?.page).toBe(2);
});

test('a page that repeats a community is refused', async () => {
  const { rankings, settled, faults } = await openRankings();
  faults.once(ROUTE, { change: 'items.0.community.id', to: rankings.getSnapshot().ranking?.entries[0]?.id });
  rankings.loadMore();
  expect((await settled()).moreError).toBe('排行榜内容已更新，请刷新后查看');
});

test('why a community did not open outlasts the next page', async () => {
  const { rankings, settled } = await openRankings();
  await rankings.enter('own', vi.fn(), async () => false);
  rankings.loadMore();
  expect((await settled()).error).toBe('社群切换失败，请重试');
});

test('another kind begins anew, whatever was on its way', async () => {
  const { rankings, settled, faults, sent } = await openRankings();
  const answer = faults.hold(ROUTE);
  rankings.loadMore();
  await vi.waitFor(() => expect(sent(ROUTE)).toHaveLength(2));
  rankings.choose('bestseller');
  expect(rankings.getSnapshot().ranking).toBeNull();
  const { ranking } = await settled();
  answer();
  await new Promise((resolve) => setTimeout(resolve, 10));
  expect(rankings.getSnapshot().ranking).toBe(ranking);
  expect([ranking?.kind, ranking?.page]).toEqual(['bestseller', 1]);
});
