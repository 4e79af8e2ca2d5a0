import { expect, test } from 'vitest';

import { apiRequest } from '../../core/api';
import type { ApiRequest } from '../../core/request/apiClient';
import { connectSandbox } from '../../core/testing/sandbox';
import { createAuthorWorks } from './createAuthorWorks';

/** An author with so many works. */
async function openWorks(count = 25, request: ApiRequest = apiRequest) {
  const sandbox = connectSandbox();
  const { plaza, posts } = sandbox.world;
  const post = posts.titled('旧书店要关了');
  const entry = plaza.all.find(({ subjectId }) => subjectId === post.id)!;
  const copies = Array.from({ length: count }, () => ({ ...entry, submissionId: crypto.randomUUID() }));
  plaza.all.splice(0, plaza.all.length, ...copies);
  const expired: string[] = [];
  const works = createAuthorWorks({
    token: await sandbox.signIn(),
    authorId: post.authorId,
    request,
    onSessionExpired: () => expired.push('expired'),
  });
  const settled = async () => {
    await expect.poll(() => works.getSnapshot().loading).toBe(false);
    return works.getSnapshot();
  };
  const close = works.open(() => true);
  await settled();
  const asked = () => sandbox.log.splice(0).map(({ query }) => query);
  return { ...sandbox, works, close, settled, asked, expired };
}
const route = 'GET /search/people/{id}/works';

test('the works come page by page, and a filter that was left is there again at once', async () => {
  const { works, settled, asked } = await openWorks();
  works.loadMore();
  works.loadMore();
  expect(await settled()).toMatchObject({ page: 2, pageCount: 3, total: 25, items: { length: 20 } });
  works.select('activity');
  expect(await settled()).toMatchObject({ loaded: true, items: [] });
  works.select('all');
  expect(works.getSnapshot().items).toHaveLength(20);
  expect(asked()).toEqual([
    '?page=1&pageSize=10',
    '?page=2&pageSize=10',
    '?page=1&pageSize=10&subjectType=activity',
  ]);
});

test('when works have gone meanwhile, the last page that is left stands alone', async () => {
  const { works, settled, world } = await openWorks();
  works.loadMore();
  await settled();
  world.plaza.all.length = 13;
  works.loadMore();
  expect(await settled()).toMatchObject({ page: 2, pageCount: 2, items: { length: 3 } });
});

test('the next page is as large as the server made the last one', async () => {
  const { works, settled, asked } = await openWorks(25, (path, ...rest) =>
    apiRequest(path.replace('pageSize=10', 'pageSize=20'), ...rest),
  );
  works.loadMore();
  expect(await settled()).toMatchObject({ pageCount: 2, items: { length: 25 } });
  expect(asked()).toEqual(['?page=1&pageSize=20', '?page=2&pageSize=20']);
});

test.each([
  [404, '作者作品暂不可见，请稍后重试', 0],
  [403, '暂时无法查看这位作者的作品', 0],
  [401, '登录已过期，请重新登录', 1],
])('a page refused with %d is told under the works, and asked for again', async (status, error, times) => {
  const { works, settled, faults, asked, expired } = await openWorks();
  faults.once(route, { refuse: status });
  works.loadMore();
  expect(await settled()).toMatchObject({ error, failedPage: 2, items: { length: 10 } });
  expect(expired).toHaveLength(times);
  works.retry();
  expect(await settled()).toMatchObject({ error: '', items: { length: 20 } });
  expect(asked().at(-1)).toBe('?page=2&pageSize=10');
});

test('an answer that comes when nobody looks changes nothing', async () => {
  const { works, close, faults, expired } = await openWorks();
  faults.once(route, { refuse: 401 });
  works.loadMore();
  close();
  await new Promise((done) => setTimeout(done, 20));
  expect(works.getSnapshot()).toMatchObject({ page: 1, loading: false, error: '' });
  expect(expired).toEqual([]);
});
