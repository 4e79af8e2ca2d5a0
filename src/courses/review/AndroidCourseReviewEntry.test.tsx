import { act, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { press, type } from '../../core/testing/hands';
import { pressDialogButton } from '../../core/testing/pressDialogButton';
import { connectSandbox } from '../../core/testing/sandbox';
import { createMemoryStore, setSecureStore } from '../../platform/secureStore.node';
import { setAppState } from '../../platform/appLifecycle.node';
import { AndroidCourseReviewEntry } from './AndroidCourseReviewEntry';

const HINT = '开始学习后分享你的真实体验';
const typed = () => screen.getByPlaceholderText<HTMLTextAreaElement>(HINT).value;

async function start() {
  setSecureStore(createMemoryStore());
  const sandbox = connectSandbox();
  const { accounts, courses } = sandbox.world;
  const courseId = courses.titled('阳台种菜第一年').id;
  return { ...sandbox, props: { accountId: accounts.lin.id, courseId, token: await sandbox.signIn() } };
}

test('the pad keeps a draft for its own account and asks the server nothing', async () => {
  const { props, log, world } = await start();
  const { rerender } = render(<AndroidCourseReviewEntry {...props} />);
  const loaded = () => screen.findByText('评价状态核对暂未开放，可先在本机保存草稿；不会自动提交。');
  await loaded();
  type(HINT, '第一稿');
  await press('保存本机评价草稿');
  await screen.findByText('评价草稿已保存在本机，尚未提交');

  type(HINT, '第二稿');
  act(() => setAppState('background'));
  act(() => setAppState('active'));
  await press('重新核对我的评价');
  await loaded();
  expect(typed()).toBe('第二稿');

  rerender(<AndroidCourseReviewEntry {...props} accountId={world.accounts.chen.id} />);
  await loaded();
  expect(typed()).toBe('');
  rerender(<AndroidCourseReviewEntry {...props} />);
  await loaded();
  expect(typed()).toBe('第一稿');
  expect(screen.queryByText('提交评价')).toBeNull();
  expect(log).toEqual([]);
});

test('with both switches on, a review is checked, confirmed, sent and followed', async () => {
  const { props, world, faults } = await start();
  const onUpdated = vi.fn();
  faults.once('GET /courses/{id}/reviews/mine', { refuse: 403 });
  render(<AndroidCourseReviewEntry {...props} readOwnEnabled allowSubmit onUpdated={onUpdated} />);
  await screen.findByText('暂时无法核对评价状态，草稿仍保留在本机，请稍后重试。');
  await press('重新核对我的评价');
  await press('提交评价');
  screen.getByText('请选择1至5分，并填写不超过2000字的评价');

  type(HINT, '番茄结果了');
  await press('提交评价');
  await act(async () => pressDialogButton('确认提交'));
  await screen.findByText('已提交，等待审核');
  screen.getByText('这条评价目前不显示在公开评价中。');
  expect(screen.queryByPlaceholderText(HINT)).toBeNull();
  expect(onUpdated).toHaveBeenCalledOnce();

  world.later.decide('course review');
  await press('重新核对我的评价');
  await screen.findByText('已发布');
  expect(screen.queryByText('这条评价目前不显示在公开评价中。')).toBeNull();
});
