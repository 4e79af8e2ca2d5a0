import { act, fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { press } from '../../core/testing/hands';
import { connectSandbox } from '../../core/testing/sandbox';
import { setKeyboard } from '../../platform/keyboard.node';
import { androidCommentKeyboardInset } from '../comments/AndroidCommentKeyboardFrame';
import { AndroidPostDetailEntry } from './AndroidPostDetailEntry';

async function openPost(title: string, capabilities: string[] = []) {
  const sandbox = connectSandbox();
  const { accounts, posts } = sandbox.world;
  const post = posts.titled(title);
  const community = { communityId: post.communityId, name: '', membershipRole: 'member', capabilities };
  const access = {
    userId: accounts.lin.id,
    contextVersion: '1',
    currentCommunity: null,
    communities: [community],
  };
  const navigate = vi.fn();
  const token = await sandbox.signIn();
  const shell = { accountId: accounts.lin.id, token, access, navigate };
  const { container } = render(<AndroidPostDetailEntry {...shell} postId={post.id} />);
  await screen.findByText(title);
  await screen.findByText(/^共 \d+ 条评论/);
  return { ...sandbox, post, navigate, frame: container.firstElementChild as HTMLElement };
}

test('an address without a post asks the server for nothing', async () => {
  const { log } = connectSandbox();
  const navigate = vi.fn();
  render(<AndroidPostDetailEntry accountId="a" token="t" postId="" navigate={navigate} />);
  screen.getByText('暂时无法打开内容，请返回列表重试。');
  await press('返回广场');
  expect(navigate).toHaveBeenCalledWith('plaza');
  expect(log).toEqual([]);
});

test('a member finds the author, and answers a comment', async () => {
  const { navigate, post, world } = await openPost('旧书店要关了');
  await press(screen.getByLabelText('查看作者 温爷爷'));
  expect(navigate).toHaveBeenCalledWith('author', post.authorId);

  await press('回复 陈知远');
  const field = screen.getByPlaceholderText<HTMLTextAreaElement>('写下你的评论…');
  fireEvent.change(field, { target: { value: '我也带手套来。' } });
  await press('发送回复');
  await screen.findByText('回复已发送。');
  expect(screen.queryByText('取消回复')).toBeNull();
  const [first, ...others] = world.posts.commentsOf(post.id);
  expect(others.at(-1)).toMatchObject({ body: '我也带手套来。', parentCommentId: first!.id });
});

test.each([
  [[], false],
  [['content.manage'], true],
])('with the rights %j a post can be featured: %j', async (capabilities, isOffered) => {
  await openPost('旧书店要关了', capabilities);
  await press(screen.getByLabelText('更多操作'));
  screen.getByText('屏蔽该作者');
  expect(screen.queryByText('设为精华') !== null).toBe(isOffered);
});

test('the paid part of a post stays closed to those who have not paid', async () => {
  const { world, post } = await openPost('水的故事');
  screen.getByText(`当前价格：${post.paid!.diamondAmount} 钻`);
  expect(document.body.textContent).not.toContain(post.paid!.protectedBody.slice(0, 10));
  expect(world.postPurchases).toEqual([]);
});

test('the page ends where the keyboard begins, while something is written', async () => {
  const { frame } = await openPost('旧书店要关了');
  vi.spyOn(frame, 'getBoundingClientRect').mockReturnValue(new DOMRect(0, 100, 390, 600));
  setKeyboard(400);
  expect(frame.style.paddingBottom).toBe('0px');
  await press(screen.getByLabelText(/^评论/));
  await vi.waitFor(() => expect(frame.style.paddingBottom).toBe('300px'));
  act(() => setKeyboard(null));
  expect(frame.style.paddingBottom).toBe('0px');
});

test.each([
  [100, 600, 400, 300],
  [100, 600, 700, 0],
  [100, 600, 50, 600],
  [100.5, 600, 400, 301],
  [-1, 600, 400, 0],
  [100, Number.NaN, 400, 0],
])('a page at %d, %d high, loses to a keyboard at %d: %d', (top, height, keyboardTop, inset) => {
  expect(androidCommentKeyboardInset(top, height, keyboardTop)).toBe(inset);
});
