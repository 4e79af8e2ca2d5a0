import { act, render, screen, waitFor } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { apiRequest } from '../../core/api';
import { isEnabled, press, type } from '../../core/testing/hands';
import { postOnSale } from '../../core/testing/postOnSale';
import { pressDialogButton } from '../../core/testing/pressDialogButton';
import { connectSandbox } from '../../core/testing/sandbox';
import { watchSessionExpiry } from '../../core/testing/watchSessionExpiry';
import { setAppState, setWindowFocus } from '../../platform/appLifecycle.node';
import { openDialog } from '../../platform/dialogs';
import { PaidPostAccess } from '../paid/access/PaidPostAccess';
import { AndroidPostDetailEntry } from './AndroidPostDetailEntry';
import { PostDetailAndroid } from './PostDetailAndroid';

async function connect() {
  setAppState('active');
  const sandbox = connectSandbox();
  const { post } = postOnSale(sandbox);
  const accountId = sandbox.world.accounts.lin.id;
  const props = { accountId, token: await sandbox.signIn(), postId: post.id, navigate: () => {} };
  return { ...sandbox, post, props };
}

test('paged comments turn their pages, and a reply stays on the page of its parent', async () => {
  const { props, sent } = await connect();
  for (let n = 0; n < 12; n++) {
    const body = JSON.stringify({ body: `第 ${n} 句` });
    await apiRequest(`/posts/${props.postId}/comments`, { method: 'POST', body }, props.token);
  }
  render(<AndroidPostDetailEntry {...props} readerCommentsEnabled />);
  await screen.findByText(/^第 1 \/ \d 页/);
  expect(isEnabled('上一页评论')).toBe(false);
  await press('下一页评论');
  await screen.findByText(/^第 2 \/ \d 页/);
  await press(screen.getAllByRole('button', { name: /^回复 / })[0]!);
  type('写下你的评论…', '同感');
  await press('发送回复');
  await screen.findByText('回复已发送。');
  await screen.findByText(/^第 2 \/ \d 页/);
  expect(sent('GET /posts/{id}/comments')).toEqual([]);

  act(() => setAppState('background'));
  screen.getByText('返回页面后会重新核对评论。');
  act(() => setAppState('active'));
  await screen.findByText(/^第 1 \/ \d 页/);
});

test('paged comments that are refused say why, and load again', async () => {
  const { props, faults } = await connect();
  faults.once('GET /posts/{id}/comments/page', { refuse: 409 });
  render(<AndroidPostDetailEntry {...props} readerCommentsEnabled />);
  await screen.findByText('评论列表已变化，请重新加载。');
  await press('重新加载评论');
  await screen.findByText(/^第 1 \//);
});

test('a post without a renderer for its paid part has the one button, which is shut by default', async () => {
  const { props } = await connect();
  render(<PostDetailAndroid {...props} access={null} />);
  await press(await screen.findByText(/钻解锁内容$/));
  screen.getByText('当前测试包不发起正式扣钻，已有权益仍可阅读。');
});

test('the one button asks first, and finds a purchase again whose receipt did not come', async () => {
  const { props, post, faults, world } = await connect();
  let reads = 0;
  const shown = { id: post.id, paidContent: { ...post.paid, unlocked: false } };
  const onUnlocked = async () => void (reads += 1);
  render(<PaidPostAccess {...props} post={shown} enabled onUnlocked={onUnlocked} onRecharge={() => {}} />);
  await press(/钻解锁内容$/);
  await waitFor(() => expect(openDialog()?.title).toBe('确认解锁'));
  faults.once('GET /posts/{id}/diamond-purchase', { change: 'status', to: 'revoked' });
  pressDialogButton('确认解锁');
  await screen.findByText('查询原购买结果');
  screen.getByText(/不要重复付款/);
  expect(reads).toBe(0);
  await press('查询原购买结果');
  await waitFor(() => expect(reads).toBe(1));
  expect(world.diamonds.of(props.accountId).availableDiamonds).toBe(7214 - post.paid!.diamondAmount);
});

test('the one button unlocks inside its page, though the question takes the focus and the reply is lost', async () => {
  const { props, post, faults, world } = await connect();
  const access = { userId: props.accountId, contextVersion: '1', currentCommunity: null, communities: [] };
  render(<PostDetailAndroid {...props} access={access} paidContentEnabled />);
  await press(await screen.findByText(/钻解锁内容$/));
  await waitFor(() => expect(openDialog()?.title).toBe('确认解锁'));
  act(() => setWindowFocus(false));
  faults.once('POST /posts/{id}/diamond-purchase', { lost: 'after' });
  pressDialogButton('确认解锁');
  act(() => setWindowFocus(true));
  await screen.findByText(`已解锁 · ${post.paid!.diamondAmount} 钻图文`, {}, { timeout: 4000 });
  expect(screen.queryByText('已解锁，请刷新查看内容')).toBeNull();
  expect(world.diamonds.of(props.accountId).availableDiamonds).toBe(7214 - post.paid!.diamondAmount);
});

test('the one button leads to sign-in on a 401, and to the diamonds when they are too few', async () => {
  const { props, post, faults, sent } = await connect();
  const expired = watchSessionExpiry();
  const onRecharge = vi.fn();
  const shown = { id: post.id, paidContent: { ...post.paid, unlocked: false } };
  render(
    <PaidPostAccess {...props} post={shown} enabled onUnlocked={async () => {}} onRecharge={onRecharge} />,
  );
  faults.once('GET /me/diamonds', { change: 'availableDiamonds', to: 1 });
  await press(/钻解锁内容$/);
  await waitFor(() => expect(openDialog()?.title).toBe('钻石余额不足'));
  pressDialogButton('查看钻石账户');
  await waitFor(() => expect(onRecharge).toHaveBeenCalledOnce());
  faults.once('GET /posts/{id}', { refuse: 401 });
  await press(/钻解锁内容$/);
  await waitFor(() => expect(expired).toHaveBeenCalledOnce());
  expect(sent('POST')).toEqual([]);
});
