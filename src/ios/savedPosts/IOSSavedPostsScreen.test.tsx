/*
 * Tests the saved posts screen against a sandbox: what is shown with which paths open, and when a
 * removal really takes place. `openSaved` prepares one saved post and renders the screen, and the
 * tests then press buttons, answer dialogs and look at the requests sent.
 */
import { act, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { isEnabled, press } from '../../core/testing/hands';
import { pressDialogButton } from '../../core/testing/pressDialogButton';
import { connectSandbox } from '../../core/testing/sandbox';
import { setAppState } from '../../platform/appLifecycle.node';
import { setOpenPaths } from '../../platform/shutPaths.web';
import { IOSSavedPostsScreen } from './IOSSavedPostsScreen';

const REMOVE = 'DELETE /posts/{id}/save';
const ONE = '已读取 1 / 共 1 条收藏';

async function openSaved(flags: string[] | 'all') {
  setOpenPaths(flags);
  const sandbox = connectSandbox();
  const { accounts, posts } = sandbox.world;
  // Clears the account's other saves, so that the list holds exactly one post and the count in
  // `ONE` is right.
  for (const { saves } of posts.all) saves.by.delete(accounts.lin.id);
  const post = posts.titled('旧书店要关了');
  post.saves.by.add(accounts.lin.id);
  const navigate = vi.fn();
  render(
    <IOSSavedPostsScreen token={await sandbox.signIn()} accountId={accounts.lin.id} navigate={navigate} />,
  );
  return { ...sandbox, post, navigate };
}

const answer = (text: string) => act(async () => pressDialogButton(text));

test('as shipped nothing is read', async () => {
  const { log } = await openSaved([]);
  await screen.findByText('收藏列表暂未开放，服务接通后可在这里查看。');
  expect(log).toEqual([]);
});

test('with the list alone a post opens, but can’t be removed', async () => {
  const { post, navigate } = await openSaved(['savedPostsEnabled']);
  await press(`查看收藏：${post.title}`);
  expect(navigate).toHaveBeenCalledWith('postDetail', post.id);
  expect(isEnabled('取消收藏')).toBe(false);
});

test('only a yes in the same stay removes, and only the server’s word counts', async () => {
  const { faults, sent } = await openSaved('all');
  await press('取消收藏');
  await answer('保留收藏');
  await press('取消收藏');
  // The dialog is still open when the app leaves. Its yes is given after the return and must not
  // send anything.
  act(() => setAppState('background'));
  expect(screen.queryByTestId('saved-post')).toBeNull();
  act(() => setAppState('active'));
  await answer('取消收藏');
  await screen.findByText(ONE);
  expect(sent(REMOVE)).toEqual([]);

  // The request succeeds but the reply still says saved, so the post has to stay in the list.
  faults.once(REMOVE, { change: 'saved', to: true });
  await press('取消收藏');
  await answer('取消收藏');
  await screen.findByText('取消结果暂未确认，请刷新收藏核对；不会自动重复操作。');
  screen.getByText(ONE);
  await press('取消收藏');
  await answer('取消收藏');
  await screen.findByText('暂无收藏');
  screen.getByText('已取消这条收藏。');
  // The unconfirmed attempt and the successful one; nothing was repeated automatically.
  expect(sent(REMOVE)).toHaveLength(2);
});
