import { act, render, screen, waitFor } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { isEnabled, press, type } from '../../../core/testing/hands';
import { pressDialogButton } from '../../../core/testing/pressDialogButton';
import { connectSandbox } from '../../../core/testing/sandbox';
import { watchSessionExpiry } from '../../../core/testing/watchSessionExpiry';
import { setAppState } from '../../../platform/appLifecycle.node';
import { openDialog } from '../../../platform/dialogs';
import { courseRefundScene, DECIDE } from '../../testing/courseRefundReviews';
import { CourseDiamondRefundReviewPanel } from './CourseDiamondRefundReviewPanel';

const UNSETTLED = '本次审核尚未确认，请保留原记录并查询原操作；不会自动重复提交。';
const DIAMONDS = '批准退回的钻数（整数）';
const shows = (text: string | RegExp) => screen.findByText(text);

function open(props: object = {}) {
  const sandbox = connectSandbox();
  const scene = courseRefundScene(sandbox.world);
  const host = { onRefreshChange: vi.fn(), onManageCommunity: vi.fn() };
  render(<CourseDiamondRefundReviewPanel {...scene.session} {...host} readEnabled writeEnabled {...props} />);
  return { ...sandbox, ...scene, ...host };
}

async function select() {
  await press(/· 申请 1000 钻/);
  await screen.findByPlaceholderText('审核原因');
  type('审核原因', '情况属实');
}

async function confirm(button: string) {
  await press(button);
  await act(async () => pressDialogButton('确认'));
}

test.each([
  [{ readEnabled: false }, '课程退钻审核暂未开放。'],
  [{ token: ' ' }, '请先登录后查看课程退钻审核。'],
  [{ communityId: '' }, '请先在社群管理中选择社群，再查看课程退钻审核。'],
])('with %j nothing is asked or reported', async (props, sentence) => {
  const { log, onRefreshChange } = open(props);
  await shows(sentence);
  expect([log, onRefreshChange.mock.calls]).toEqual([[], []]);
});

test('a whole number of diamonds is approved, and a lost request is retried as it was', async () => {
  const { request, faults } = open();
  request.purchase.refundedDiamonds = request.purchase.diamondAmount - 50;
  await select();
  expect(screen.getByPlaceholderText<HTMLInputElement>(DIAMONDS).value).toBe('50');
  type(DIAMONDS, '1.5');
  await press('同意退钻');
  expect(openDialog()).toBeFalsy();

  type(DIAMONDS, '40');
  faults.once(DECIDE, { lost: 'before' });
  await confirm('同意退钻');
  await shows(UNSETTLED);
  await press('查询原审核结果');
  await shows('暂未查到原审核结果，原记录已保留。');
  expect(isEnabled('同意退钻')).toBe(false);
  await confirm('按原内容重试');
  await shows('已核实退钻执行：40 钻。');
  await shows('当前没有待审核的课程退钻申请。');
});

test('a conflict is checked again before the decision can be changed', async () => {
  const { faults } = open();
  await select();
  faults.once(DECIDE, { refuse: 409 });
  await confirm('同意退钻');
  await shows(UNSETTLED);
  expect(screen.queryByText('按原内容重试')).toBeNull();
  await press('重新核对原审核');
  await shows(/^原审核未查到结果，已读取最新版本/);
  type('审核原因', '已学完');
  await confirm('拒绝申请');
  await shows('原退钻申请已拒绝。');
});

test('a yes after a trip to the background sends nothing, and what was typed stays', async () => {
  const { sent } = open();
  await select();
  await press('拒绝申请');
  await act(async () => setAppState('background'));
  await act(async () => setAppState('active'));
  await act(async () => pressDialogButton('确认'));
  await waitFor(() => expect(isEnabled('拒绝申请')).toBe(true));
  expect(sent('POST')).toEqual([]);
  expect(screen.getByPlaceholderText<HTMLInputElement>('审核原因').value).toBe('情况属实');
});

test.each([
  [401, '重新登录', 1, 0],
  [403, '返回社群管理', 0, 1],
])('a %i offers %s', async (status, button, expiries, returns) => {
  const { faults, onManageCommunity } = open();
  const expired = watchSessionExpiry();
  await shows(/· 申请 1000 钻/);
  faults.once('GET /auth/me', { refuse: status });
  await press(/· 申请 1000 钻/);
  await shows(button);
  expect(expired).not.toHaveBeenCalled();
  await press(button);
  expect([expired.mock.calls.length, onManageCommunity.mock.calls.length]).toEqual([expiries, returns]);
});
