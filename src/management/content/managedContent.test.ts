import { expect, test, vi } from 'vitest';

import { apiRequest } from '../../core/api';
import { testReader } from '../../core/testing/replies';
import { connectManager } from '../testing/connectManager';
import { createManagedContentClient } from './createManagedContentClient';
import { createManagedContentJourney } from './createManagedContentJourney';
import { readManagedContentPage } from './managedContentPage';

const POSTS = 'GET /communities/{id}/posts/manage/page';
const ID = '11111111-1111-4111-8111-111111111111';

async function openList(pages: number) {
  const manager = await connectManager();
  const isCurrent = () => true;
  const client = createManagedContentClient(
    { ...manager.scope, request: apiRequest, isCurrent },
    manager.community.id,
  );
  const journey = createManagedContentJourney({ client, kind: 'posts', depth: { pages }, isCurrent });
  const settled = async () => {
    await vi.waitFor(
      () => expect(journey.getSnapshot()).toMatchObject({ loading: false, loadingMore: false }),
      { interval: 2 },
    );
    return journey.getSnapshot();
  };
  return { ...manager, journey, settled };
}

test('a refresh reads again as many pages as were shown', async () => {
  const { journey, settled, sent } = await openList(1);
  journey.open();
  await settled();
  journey.loadMore();
  journey.loadMore();
  await settled();
  journey.refresh();
  expect((await settled()).items).toHaveLength(20);
  expect(sent(POSTS).map(({ query }) => /page=(\d)/.exec(query)?.[1])).toEqual(['1', '2', '1', '2']);
});

test.each([
  [{ refuse: 501 }, '内容管理暂不可用，请稍后重试', false],
  [{ refuse: 403 }, '未获得授权，请联系管理员或社群主', true],
  [{ change: 'total', to: 99 }, '内容列表已变化，请重新加载', false],
  [{ change: 'items.0.communityId', to: ID }, '内容管理数据暂不完整，请重新加载', false],
  [{ change: 'items', to: [] }, '内容管理数据暂不完整，请重新加载', false],
  [{ change: 'items.0.id', to: 'x' }, '暂时无法打开这项内容，请返回后重试', false],
])('a further page with %j takes the whole list away', async (fault, error, accessDenied) => {
  const { journey, settled, faults } = await openList(1);
  journey.open();
  await settled();
  faults.once(POSTS, fault);
  journey.loadMore();
  expect(await settled()).toMatchObject({ items: [], ready: false, error, accessDenied });
});

test('a right that is lost while the page is on its way shows nothing of it', async () => {
  const { journey, settled, faults, sent, owner } = await openList(1);
  const answer = faults.hold(POSTS);
  journey.open();
  await vi.waitFor(() => expect(sent(POSTS)).toHaveLength(1));
  owner.capabilities = [];
  answer();
  expect(await settled()).toMatchObject({
    items: [],
    accessDenied: true,
    error: '内容管理权限已变化，请重新进入当前社群',
  });
});

const writing = {
  id: ID,
  body: '正文',
  author: { nickname: '甲' },
  status: 'hidden',
  pinned: false,
  createdAt: '2026-03-01T08:00:00Z',
};
const place = { page: 1, pageSize: 10 };
for (const [kind, item] of [
  ['posts', { ...writing, communityId: ID, title: '', featured: true }],
  ['comments', { ...writing, postTitle: '题' }],
] as const) {
  const read = (reply: unknown) => readManagedContentPage(reply, { communityId: ID, kind, ...place });
  testReader(`managed ${kind}`, read, { items: [item], total: 1, ...place });
}
