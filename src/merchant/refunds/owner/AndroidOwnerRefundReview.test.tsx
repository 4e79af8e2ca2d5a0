import { act, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { expect, test } from 'vitest';

import { isEnabled, leaveAndReturn, press } from '../../../core/testing/hands';
import { pressDialogButton } from '../../../core/testing/pressDialogButton';
import { unguardedRequest } from '../../../core/testing/unguardedRequest';
import { connectManager } from '../../../management/testing/connectManager';
import { watchUnsavedEdits } from '../../../navigation/testing/watchUnsavedEdits';
import { setAppState } from '../../../platform/appLifecycle.node';
import { openDialog } from '../../../platform/dialogs';
import { pressFarBelow } from '../../../ui/testing/pressFarBelow';
import { merchantPorts } from '../../merchantPorts';
import { DECIDE, REVIEW, waitingRefunds } from '../../testing/ownerRefunds';
import { AndroidOwnerRefundReview } from './AndroidOwnerRefundReview';

const shows = (text: string | RegExp) => screen.findByText(text);
const answer = (text: string) => act(async () => pressDialogButton(text));
const fill = (label: string, value: string) =>
  fireEvent.change(screen.getByLabelText(label), { target: { value } });

async function open({ guarded = false } = {}) {
  const manager = await connectManager();
  const { scope, world } = manager;
  const refund = Object.assign(waitingRefunds(world)[0]!, { requestedMinor: 1000 });
  const ports = guarded ? undefined : { ...merchantPorts(scope, () => true), request: unguardedRequest };
  const { wrapper, asksOn } = watchUnsavedEdits();
  render(
    <AndroidOwnerRefundReview
      {...scope}
      access={await manager.readAccess()}
      navigate={() => {}}
      ports={ports}
    />,
    { wrapper },
  );
  async function review() {
    await press(`核对退款 ${refund.refundNo}`);
    await shows('当前状态：等待社群审核');
    fill('审核理由', ' 情况属实 ');
  }
  await review();
  return { ...manager, refund, review, asksOn };
}

async function decide(button: string) {
  await press(button);
  await answer('确认提交');
}

test('a share is checked, confirmed and shown as a receipt, and the next page begins at its top', async () => {
  const { world } = await open();
  await press('比例');
  fill('批准比例（%）', '12.345');
  await press('确认批准退款');
  await shows('请填写有效的审核金额和理由');
  fill('批准比例（%）', '50');
  await press('确认批准退款');
  expect(openDialog()?.message).toContain('本次决定：同意原申请的 50.00%\n审核理由：情况属实\n');
  await answer('确认提交');
  await shows('已批准 5.00 元退款，等待渠道处理');
  await shows('当前状态：退款处理中');
  await waitFor(() => expect(isEnabled('下一页待审')).toBe(true));
  expect(isEnabled('确认拒绝退款')).toBe(false);

  await leaveAndReturn();
  await waitFor(() => expect(isEnabled('下一页待审')).toBe(true));
  expect(screen.queryByText(/原退款单号/)).toBeNull();
  const total = waitingRefunds(world).length;
  expect(await pressFarBelow('下一页待审', `待审第 2 页 · 共 ${total} 条`)).toBe(0);
});

test('this build refuses a decision unsent, and then takes no other', async () => {
  const { sent, refund, asksOn } = await open({ guarded: true });
  await decide('确认批准退款');
  await shows('本次结果尚未确认，请核对原请求，不会自动重提');
  await shows(`待核对的原审核：${refund.refundNo}`);
  expect(asksOn('management')).toBe(false);
  await press('查询原审核结果');
  await shows('暂未查到原审核结果，原请求仍保留；不能据此重新提交。');
  expect(isEnabled('确认批准退款')).toBe(false);
  expect(sent('POST')).toEqual([]);
});

test('a rejection whose answer comes in the background is found again on return', async () => {
  const { faults, sent } = await open();
  const release = faults.hold(DECIDE);
  await decide('确认拒绝退款');
  await waitFor(() => expect(sent(DECIDE)).toHaveLength(1));
  await act(async () => setAppState('background'));
  expect(screen.queryByText(/原退款单号/)).toBeNull();
  release();
  await act(async () => setAppState('active'));
  await press('查询原审核结果');
  await shows('原退款申请已拒绝');
  expect(sent(DECIDE)).toHaveLength(1);
});

test('what was typed for a refund outlasts another app and a look at another refund, which is open on return', async () => {
  const { refund, world, asksOn } = await open();
  await press('金额');
  fill('批准金额（元）', '5');
  await leaveAndReturn();
  await shows(`原退款单号：${refund.refundNo}`);
  const typed = (label: string) => screen.getByLabelText<HTMLInputElement>(label).value;
  expect(typed('批准金额（元）')).toBe('5');
  await press(`核对退款 ${waitingRefunds(world)[1]!.refundNo}`);
  await shows(`原退款单号：${waitingRefunds(world)[1]!.refundNo}`);
  expect([typed('审核理由'), asksOn('management')]).toEqual(['', true]);
  await leaveAndReturn();
  await shows(`原退款单号：${waitingRefunds(world)[1]!.refundNo}`);
  await press(`核对退款 ${refund.refundNo}`);
  await shows(`原退款单号：${refund.refundNo}`);
  expect([typed('审核理由'), typed('批准金额（元）')]).toEqual([' 情况属实 ', '5']);
  await decide('确认批准退款');
  await shows('已批准 5.00 元退款，等待渠道处理');
  expect(asksOn('management')).toBe(false);
});

test('a conflict closes the refund, and a lost right clears the page', async () => {
  const { refund, review, faults } = await open();
  refund.requestedMinor = 900;
  await decide('确认批准退款');
  await shows('原退款资料已变化，请重新读取并确认');
  await press('重新加载待审列表');
  await waitFor(() => expect(isEnabled('下一页待审')).toBe(true));
  expect(screen.queryByText(/原退款单号/)).toBeNull();

  await review();
  faults.once(REVIEW, { refuse: 403 });
  await decide('确认批准退款');
  await shows('未获得退款审核权限，请联系社群主');
  expect(screen.queryByText(/原退款单号|待审第/)).toBeNull();
  await press('重新加载待审列表');
  await press('下一页待审');
  await shows(/^待审第 2 页/);
  expect(isEnabled('下一页待审')).toBe(false);
});
