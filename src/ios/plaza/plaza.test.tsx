import { act, render, screen, waitFor } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { button, isEnabled, press } from '../../core/testing/hands';
import { connectSandbox } from '../../core/testing/sandbox';
import { watchSessionExpiry } from '../../core/testing/watchSessionExpiry';
import { setAppState } from '../../platform/appLifecycle.node';
import { sharedContents, willShare } from '../../platform/shareSheet.node';
import { IOSDesignProvider } from '../../ui/ios/IOSDesignProvider';
import { notifyIOSBookmarkChange } from '../social/bookmarkChanges';
import { PlazaIOS } from './legacy/PlazaIOS';
import { SocialPlazaFeed } from './SocialPlazaFeed';

const LIKE = 'POST /posts/{id}/like';
const UNSURE = '操作结果还没确认，请查询当前互动状态，先不要重复操作';

/** A plaza of one post with 7 likes and 2 saves, none of them the reader's. */
async function plaza() {
  const sandbox = connectSandbox();
  const { plaza, posts } = sandbox.world;
  const post = posts.titled('旧书店要关了');
  post.likes = { by: new Set(), others: 7 };
  post.saves = { by: new Set(), others: 2 };
  plaza.all.splice(0, plaza.all.length, { ...plaza.all[0]!, subjectType: 'post', subjectId: post.id });
  return { ...sandbox, post, token: await sandbox.signIn(), navigate: vi.fn() };
}

async function fullFeed() {
  const sandbox = await plaza();
  render(<SocialPlazaFeed token={sandbox.token} navigate={sandbox.navigate} />);
  await screen.findByText('已显示 1 条内容');
  return sandbox;
}

test('the simple feed likes at a press, and offers publishing only without the iOS design', async () => {
  const { token, navigate, post } = await plaza();
  const feed = <PlazaIOS token={token} access={null} navigate={navigate} />;
  const { rerender } = render(feed);
  await press('点赞，7');
  await screen.findByRole('button', { name: '点赞，8' });
  expect(isEnabled('发布')).toBe(false);

  rerender(<IOSDesignProvider>{feed}</IOSDesignProvider>);
  await screen.findByRole('button', { name: '点赞 8' });
  expect(screen.queryByRole('button', { name: /^(发布|收藏)/ })).toBeNull();
  await press(button(post.title));
  expect(navigate.mock.calls).toEqual([['postDetail', post.id]]);
});

test('a save counts once the post shows it, and its count outlives a post that has none', async () => {
  const { faults } = await fullFeed();
  faults.once('GET /posts/{id}', { change: 'saveCount', to: undefined });
  await press('收藏 2');
  await screen.findByText('已收藏');
  expect(isEnabled('收藏 3')).toBe(true);
});

test.each([
  [LIKE, { lost: 'after' }, UNSURE],
  [LIKE, { change: 'active', to: false }, '互动结果未确认，请刷新后核对'],
  ['GET /posts/{id}', { change: 'communityId', to: 'other' }, '互动结果未确认，请刷新后核对'],
  ['GET /posts/{id}', { refuse: 404 }, '内容可能已移除，请刷新后重新打开'],
] as const)('after %s with %j the row waits until the post is read again', async (route, fault, sentence) => {
  const { faults, sent } = await fullFeed();
  faults.once(route, fault);
  await press('点赞 7');
  await screen.findByText(sentence);
  expect(isEnabled('点赞 7')).toBe(false);
  await press('查询当前互动状态');
  await screen.findByText('已读取当前互动状态，请核对后再操作');
  expect([isEnabled('点赞 8'), sent(LIKE).length]).toEqual([true, 1]);
});

test('a refused like leaves the row usable, and a 401 ends the session', async () => {
  const { faults } = await fullFeed();
  const expired = watchSessionExpiry();
  faults.once(LIKE, { refuse: 401 });
  await press('点赞 7');
  await screen.findByText('登录已过期，请重新登录');
  expect([isEnabled('点赞 7'), expired.mock.calls.length]).toEqual([true, 1]);
});

test('a like that the background cut off leaves the row unverified', async () => {
  const { faults } = await fullFeed();
  faults.hold(LIKE);
  await press('点赞 7');
  act(() => setAppState('background'));
  act(() => setAppState('active'));
  expect([isEnabled('点赞 7'), isEnabled('查询当前互动状态')]).toEqual([false, true]);
});

test('a save made elsewhere is read without a word', async () => {
  const { post, world, token } = await fullFeed();
  post.saves.by.add(world.accounts.lin.id);
  act(() => notifyIOSBookmarkChange(token, post.id));
  await waitFor(() => expect(isEnabled('收藏 3')).toBe(true));
  expect(screen.queryByText(/已读取/)).toBeNull();
});

test('a sheet that fails leaves the link to copy, until the next share', async () => {
  const { post } = await fullFeed();
  const link = new RegExp(`^https://.+/posts/${post.id}$`);
  willShare(new Error('no sheet'));
  await press('分享');
  await screen.findByText('系统分享暂不可用，可长按卡片下方链接复制');
  const url = screen.getByText(link).textContent;
  willShare('shared', { leavesApp: true });
  await press('分享');
  await screen.findByText('已打开系统分享');
  expect(screen.queryByText(link)).toBeNull();
  expect(sharedContents[1]).toEqual({
    title: post.title,
    message: expect.stringMatching(`^${post.title}\n[^]+\n${url}$`),
  });
});
