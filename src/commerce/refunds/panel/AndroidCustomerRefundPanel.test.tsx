import { act, fireEvent, render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';

import { isEnabled, press } from '../../../core/testing/hands';
import { pressDialogButton } from '../../../core/testing/pressDialogButton';
import { setAppState } from '../../../platform/appLifecycle.node';
import { openDialog } from '../../../platform/dialogs';
import { POST_APPEAL, POST_REFUND, refundScene, REJECTED } from '../../testing/refundScene';
import { AndroidCustomerRefundPanel } from './AndroidCustomerRefundPanel';

const fill = (label: string, value: string) =>
  fireEvent.change(screen.getByLabelText(label), { target: { value } });
const answer = (text: string) => act(async () => pressDialogButton(text));

async function openPanel({ open }: Awaited<ReturnType<typeof refundScene>>) {
  render(<AndroidCustomerRefundPanel client={open()} />);
  await press('退款申请与申诉');
  await screen.findByText(/^原订单金额/);
}

test('a recharge is refunded for a chosen reason, with the evidence in the order shown', async () => {
  const scene = await refundScene();
  scene.order.subjectType = 'diamond';
  await openPanel(scene);
  fill('申请退款金额（元）', '99.01');
  fill('退款原因', '扣了两次');
  await press('提交退款申请');
  screen.getByText('申请金额须大于0，且不能超过原订单可退金额');
  fill('申请退款金额（元）', '19.9');
  await press('提交退款申请');
  screen.getByText('请先选择本次充值异常原因');

  await press('重复扣款');
  for (const [i, type] of ['账单', '多余', '截图'].entries()) {
    await press('添加退款凭证');
    fill(`凭证${i + 1}类型`, type);
    fill(`凭证${i + 1} HTTPS地址`, `https://a.cn/${i}`);
  }
  await press('移除凭证2');
  await press('上移凭证2');
  await press('提交退款申请');
  expect(openDialog()?.message).toBe(
    `${scene.order.orderNo} · ¥19.90。原因：重复扣款。\n退款原因：扣了两次\n凭证按此顺序提交（2项）：\n1. 截图 https://a.cn/2\n2. 账单 https://a.cn/0\n确认后将重新认证账号并核对原订单条件。\n只提交申请，不代表审核通过或退款到账。`,
  );
  await answer('确认提交');
  await screen.findByText('已按原键核对申请，当前处理状态以原记录为准，不代表退款到账。');
  screen.getByText('1. 截图 · https://a.cn/2');
  expect(scene.sent(POST_REFUND)).toMatchObject([
    { body: { requestedMinor: 1990, diamondExceptionReason: 'duplicate_charge' } },
  ]);
});

test('the chosen rejection is appealed in a form without amount or evidence', async () => {
  const scene = await refundScene(REJECTED);
  const [chosen] = scene.refunds();
  const newer = { id: crypto.randomUUID(), refundNo: 'RF0', createdAt: new Date().toISOString() };
  scene.world.refunds.all.unshift({ ...chosen!, ...newer });
  await openPanel(scene);
  expect(screen.queryByText('填写退款申请')).toBeNull();
  await press(`申诉 ${chosen!.refundNo}`);
  expect([screen.queryByLabelText('申请退款金额（元）'), screen.queryByText('添加退款凭证')]).toEqual([
    null,
    null,
  ]);
  expect(isEnabled('提交申诉')).toBe(false);
  fill('申诉原因', '提前请过假');
  await press('提交申诉');
  await answer('确认提交');
  await screen.findByText(/ · 平台核查中$/);
  expect(scene.sent(POST_APPEAL)).toMatchObject([
    { path: `/refunds/${chosen!.id}/appeal`, body: { reason: '提前请过假' } },
  ]);
});

test('a trip to another app voids the open question and keeps what was typed, which closing asks about', async () => {
  const scene = await refundScene();
  await openPanel(scene);
  fill('申请退款金额（元）', '5');
  fill('退款原因', '买重了');
  await press('提交退款申请');
  act(() => setAppState('background'));
  expect(screen.queryByText(/^原订单金额/)).toBeNull();
  act(() => setAppState('active'));
  await answer('确认提交');
  await screen.findByDisplayValue('买重了');
  expect([scene.sent('POST'), isEnabled('提交退款申请')]).toEqual([[], true]);

  await press('关闭售后填写');
  await answer('放弃填写');
  await press('退款申请与申诉');
  expect(await screen.findByLabelText('退款原因')).toHaveProperty('value', '');
});
