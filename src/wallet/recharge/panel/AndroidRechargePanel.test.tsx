import { act, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { useState } from 'react';
import { beforeEach, expect, test } from 'vitest';

import type { WechatNativePort } from '../../../core/finance/wechatPay';
import { button, isEnabled, press } from '../../../core/testing/hands';
import { connectSandbox } from '../../../core/testing/sandbox';
import { connectWechat } from '../../../core/testing/wechat';
import { setAppState } from '../../../platform/appLifecycle.node';
import { createMemoryStore, setSecureStore } from '../../../platform/secureStore.node';
import { useAndroidCommerceAvailability } from '../../commerceAvailability/useAndroidCommerceAvailability';
import { AndroidRechargePanel } from './AndroidRechargePanel';
import { openRechargeClient } from '../openRechargeClient';

let sandbox: ReturnType<typeof connectSandbox>;
let token: string;
let native: WechatNativePort;
let credited: string[];

beforeEach(async () => {
  setSecureStore(createMemoryStore());
  sandbox = connectSandbox();
  token = await sandbox.signIn();
  native = connectWechat();
  credited = [];
});

/** The panel on a page that, as the real one does, learns that money may not move while WeChat is in front. */
function Wallet({ restricted = false }) {
  const accountId = sandbox.world.accounts.lin.id;
  const [live] = useState({ transactionsEnabled: false });
  live.transactionsEnabled = useAndroidCommerceAvailability(accountId, token);
  const [client] = useState(() =>
    openRechargeClient({
      accountId,
      token,
      native,
      isCurrent: () => true,
      canTransact: () => live.transactionsEnabled,
    }),
  );
  return (
    <AndroidRechargePanel
      client={client}
      native={native}
      restricted={restricted}
      onCredited={(orderId) => credited.push(orderId)}
    />
  );
}

async function chooseAndPay(pack = '¥30.00 · 3000 钻') {
  const { openings } = sandbox.world.cashier;
  const before = openings.length;
  await press(pack);
  await press('微信充值');
  await waitFor(() => expect(openings).toHaveLength(before + 1));
  return openings[0]!;
}

test.each([
  ['after the app has heard of the payment', false],
  ['before that', true],
])('a member who pays and comes back %s sees the diamonds arrive without a tap', async (_, appFirst) => {
  const { cashier, diamonds } = sandbox.world;
  cashier.appFirst = appFirst;
  render(<Wallet />);
  const opening = await chooseAndPay();
  await screen.findByRole('button', { name: '充值暂未开放' });
  // WeChat's own word counts for nothing.
  cashier.pay(opening.order);
  cashier.decide(opening, 'cancel');
  await screen.findByText('已确认到账');
  await waitFor(() => expect(isEnabled('微信充值')).toBe(true));
  screen.getByText('已确认到账');
  expect(credited).toEqual([diamonds.purchases[0]!.id]);
});

test('a cancelled payment can be gone on with or closed, and nothing else begun', async () => {
  const { cashier, diamonds } = sandbox.world;
  render(<Wallet />);
  cashier.decide(await chooseAndPay(), 'cancel');
  await screen.findByText('正在确认这笔支付的结果；取消、断网或返回不代表到账，请勿重复付款。');
  screen.getByText('原单报价 ¥30.00 · 3000 钻');
  await press('¥10.00 · 1000 钻');
  await press('微信充值');
  await waitFor(() => expect(isEnabled('关闭原支付单')).toBe(true));
  expect([diamonds.purchases.length, cashier.openings.length]).toEqual([1, 1]);

  await press('关闭原支付单');
  await screen.findByText('这笔支付已关闭或失败，请查看原订单。');
  expect(screen.queryByRole('button', { name: '继续原单支付' })).toBeNull();
});

test('what was paid later, in WeChat itself, is found at the return to the app', async () => {
  const { cashier } = sandbox.world;
  render(<Wallet />);
  const opening = await chooseAndPay();
  cashier.decide(opening, 'cancel');
  await waitFor(() => expect(isEnabled('继续原单支付')).toBe(true));
  // This waits for the look that the first return has begun.
  await press('查询原充值单');
  await waitFor(() => expect(isEnabled('继续原单支付')).toBe(true));

  act(() => setAppState('background'));
  cashier.pay(opening.order);
  act(() => setAppState('active'));
  await screen.findByText('已确认到账');
  expect(credited).toHaveLength(1);
});

test('after a refund only questions are left', async () => {
  const { cashier, payments } = sandbox.world;
  render(<Wallet />);
  cashier.decide(await chooseAndPay(), 'cancel');
  await screen.findByRole('button', { name: '继续原单支付' });
  payments.sales[0]!.payment!.status = 'partially_refunded';
  await press('查询原充值单');
  await screen.findByText(/^原支付记录显示部分退款/);
  expect([isEnabled('微信充值'), isEnabled('查询原充值单')]).toEqual([false, true]);
  expect(screen.queryByRole('button', { name: '继续原单支付' })).toBeNull();
});

test('a typed amount and a pack take turns', async () => {
  const hint = '请输入页面所示范围内的整数金额。';
  render(<Wallet />);
  const field = await screen.findByPlaceholderText<HTMLInputElement>('自定义金额：1–1000 整元');
  fireEvent.change(field, { target: { value: '1001' } });
  screen.getByText(hint);
  fireEvent.change(field, { target: { value: '25' } });
  screen.getByText('目录金额 ¥25.00 · 2500 钻；最终金额和钻数以确认页面为准。');

  await press('刷新充值目录');
  const reloaded = await screen.findByPlaceholderText<HTMLInputElement>('自定义金额：1–1000 整元');
  expect(reloaded.value).toBe('25');
  screen.getByText(hint);
  await press('¥10.00 · 1000 钻');
  expect(reloaded.value).toBe('');
  expect(button('¥10.00 · 1000 钻').getAttribute('aria-pressed')).toBe('true');
  expect(screen.queryByText(hint)).toBeNull();
});

test('a restricted account sees the prices and buys nothing', async () => {
  render(<Wallet restricted />);
  await press('¥10.00 · 1000 钻');
  screen.getByText('账户未确认或受限，暂不可充值。');
  expect(isEnabled('充值暂未开放')).toBe(false);
});

test('says how WeChat stands, and looks again at every return to the app', async () => {
  const { phone } = sandbox.world.cashier;
  phone.installed = false;
  render(<Wallet />);
  await screen.findByText('未安装微信，请先安装微信后再试。');
  phone.installed = true;
  act(() => setAppState('active'));
  await screen.findByText('微信已准备好，是否可充值请以页面为准。完成付款后请查看充值结果。');
});
