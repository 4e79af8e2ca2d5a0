import { act, renderHook, waitFor } from '@testing-library/react';
import { expect, test } from 'vitest';

import { testReader } from '../../../core/testing/replies';
import { connectSandbox } from '../../../core/testing/sandbox';
import { watchSessionExpiry } from '../../../core/testing/watchSessionExpiry';
import { setAppState } from '../../../platform/appLifecycle.node';
import { parseReaderCommentPage, ReaderCommentPageError } from './readerComments';
import { type ReaderCommentOptions, useIOSReaderComments } from './useIOSReaderComments';

const ROUTE = 'GET /posts/{id}/comments/page';
const comment = {
  id: 'a',
  postId: 'p',
  parentCommentId: null,
  author: { id: 'u', nickname: '林' },
  body: '好',
  pinned: false,
  createdAt: '2026-05-01T00:00:00Z',
};
const reply = { ...comment, id: 'b', parentCommentId: 'a' };
const lastPage = { items: [comment, reply], total: 22, page: 3, pageSize: 10, pageCount: 3 };

testReader('a page of comments', (page) => parseReaderCommentPage(page, 'p', 5), lastPage);

test.each([
  { items: [comment] },
  { items: [comment, comment] },
  { items: [comment, { ...reply, parentCommentId: 'b' }] },
  { items: [comment, { ...reply, parentCommentId: undefined }] },
  { items: [comment, { ...reply, postId: 'q' }] },
  { page: 5 },
  { pageCount: 4 },
  { pageSize: 20 },
])('a page that contradicts itself is refused whole (%#)', (change) => {
  expect(() => parseReaderCommentPage({ ...lastPage, ...change }, 'p', 5)).toThrow(ReaderCommentPageError);
});

async function read(changes: Partial<ReaderCommentOptions> = {}) {
  const sandbox = connectSandbox();
  const { posts, accounts } = sandbox.world;
  const postId = posts.titled('三十五岁，转行去做了木工，又回来了').id;
  const who = { token: await sandbox.signIn(), accountId: accounts.lin.id, sessionScope: '' };
  const options = { ...who, postId, enabled: true, active: true, serverPaging: true, ...changes };
  const { result } = renderHook(() => useIOSReaderComments(options));
  const reaches = (state: object) => waitFor(() => expect(result.current).toMatchObject(state));
  return { ...sandbox, result, reaches, all: posts.commentsOf(postId) };
}

test('pages replace one another, and a return to the app begins at the first', async () => {
  const { result, reaches, all, sent, faults } = await read();
  await reaches({ page: 1, hasMore: true, total: all.length });
  act(() => {
    result.current.previous();
    result.current.next();
    result.current.next();
  });
  await reaches({ page: 2, items: all.slice(10, 20).map(({ id }) => ({ id })) });
  expect(sent(ROUTE)).toHaveLength(2);

  const answer = faults.hold(ROUTE);
  act(() => result.current.next());
  await waitFor(() => expect(sent(ROUTE)).toHaveLength(3));
  act(() => setAppState('background'));
  answer();
  await reaches({ items: [], loading: false });
  act(() => setAppState('active'));
  await reaches({ page: 1 });
});

test('without paging all comments come at once, and switched off none are asked for', async () => {
  const { reaches, all } = await read({ serverPaging: false });
  await reaches({ total: all.length, page: null, hasMore: false });
  const off = await read({ enabled: false });
  await act(() => off.result.current.refresh());
  expect([off.result.current.available, off.log]).toEqual([false, []]);
});

test.each([
  [401, '登录已失效，请重新登录后查看评论', 1],
  [409, '评论可见范围已变化，请重新加载', 0],
  [503, '评论读取失败，请重新加载', 0],
])('a %i takes the page away', async (refuse, error, expiries) => {
  const expired = watchSessionExpiry();
  const { result, reaches, faults } = await read();
  await reaches({ loaded: true });
  faults.once(ROUTE, { refuse });
  act(() => result.current.next());
  await reaches({ items: [], error });
  expect(expired).toHaveBeenCalledTimes(expiries);
});
