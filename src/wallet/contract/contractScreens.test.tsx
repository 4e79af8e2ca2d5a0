/*
 * Tests the two screens that can hold a contract recharge: the diamond page and the account panel
 * with its simulated one. Both run on a signed-in sandbox member who starts with 7214 diamonds.
 * One diamond costs one hundredth of a yuan here, so the expected balances follow directly from
 * the amounts.
 */
import { render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';

import { isEnabled, press, type } from '../../core/testing/hands';
import { connectSandbox } from '../../core/testing/sandbox';
import { connectWechat } from '../../core/testing/wechat';
import { AndroidDiamondScreen } from '../account/AndroidDiamondScreen';
import { openDiamondAccount } from '../account/openDiamondAccount';
import { DiamondsScreen } from '../preview/DiamondsScreen';
import { openContractPayment } from './openContractPayment';
import { openSandboxContract } from './openSandboxContract';

/**
 * The sandbox is returned with the props of the page; openSection takes it out again and hands it
 * to the test.
 */
async function connect() {
  const sandbox = connectSandbox();
  const native = connectWechat();
  const token = await sandbox.signIn();
  const { client } = openDiamondAccount(sandbox.world.accounts.lin.id, token);
  return { sandbox, client, native, contract: openSandboxContract(token), navigate: () => {} };
}

async function openSection() {
  const { sandbox, ...props } = await connect();
  render(<AndroidDiamondScreen {...props} distribution="domestic" />);
  await screen.findByText('微信充值');
  return sandbox;
}

test('an offer is paid in WeChat, and the balance follows', async () => {
  const { world } = await openSection();
  world.cashier.next = ['pay'];
  // Nothing has been chosen yet, so there is nothing to pay.
  expect(isEnabled('微信充值')).toBe(false);
  await press('选择100元');
  await press('微信充值');
  // 100 yuan bring 10000 diamonds: 7214 + 10000 = 17214.
  await screen.findByText('17214');
  screen.getByText('已确认到账');
});

test('a quote for another amount is refused, and a cancelled payment can be looked up', async () => {
  const { world, faults } = await openSection();
  type('自定义金额：1–1000 整元', '12');
  // 12 yuan are 1200, but the answer quotes 1300. The fault lasts for one request, so the second
  // press gets the right quote.
  faults.once('GET /bench/contract/quotes/{fen}', { change: 'priceMinor', to: 1300 });
  await press('获取自定义报价');
  await screen.findByText('报价未确认，请重新查询，不会按本地估价充值。');
  await press('获取自定义报价');
  await screen.findByText(/1200 钻（以有效报价为准）/);
  world.cashier.next = ['cancel'];
  await press('微信充值');
  await screen.findByText(/已取消微信支付|正在确认这笔支付的结果/);
  // The money arrives only after the member has cancelled in WeChat, so the page can't know of it
  // until the order is looked up.
  world.cashier.pay(world.cashier.orders[0]!);
  await press('查询原支付单');
  // 7214 + 1200 = 8414: the lookup credits the original order without a new one.
  await screen.findByText('8414');
});

test('without WeChat no order is made', async () => {
  const { world, sent } = await openSection();
  world.cashier.phone.installed = false;
  await press('选择200元');
  await press('微信充值');
  await screen.findByText('未安装微信；不会创建支付单或跳转网页支付。');
  // The phone is inspected before anything is created, so not a single POST goes out.
  expect(sent('POST')).toEqual([]);
});

/**
 * Opens the panel with a payment controller for `owner`, or for the client's own member if none is
 * given. The mode goes to the client alone; the fixture itself always says 'fixture'.
 */
async function openPanel(mode: 'fixture' | 'read_only', owner?: string) {
  const { sandbox, client, contract, native, navigate } = await connect();
  const accountId = owner ?? client.accountId;
  const fixture = {
    mode: 'fixture',
    controller: openContractPayment({ accountId, contract, native, isCurrent: () => true }),
    offers: [await contract.customQuote(10_000)],
    customEnabled: true,
    quoteCustom: contract.customQuote,
  } as const;
  render(<DiamondsScreen accountClient={{ ...client, mode }} fundingFixture={fixture} navigate={navigate} />);
  await screen.findByText('7214');
  return sandbox;
}

test('the account panel simulates a recharge of a typed amount', async () => {
  const { world } = await openPanel('fixture');
  world.cashier.next = ['pay'];
  type('自定义整元金额（1—1000）', '3');
  await press('查询模拟报价');
  await screen.findByText(/300 钻（返回报价）/);
  await press('确认模拟充值');
  // 3 yuan bring 300 diamonds: 7214 + 300 = 7514.
  await screen.findByText('7514');
});

// Each row breaks one condition: the first has the right owner but a client that only reads, the
// second a fitting client but a controller of another account.
test.each([
  ['read_only', undefined],
  ['fixture', 'someone-else'],
] as const)('the account panel of a %s client ignores the fixture of %s', async (mode, owner) => {
  await openPanel(mode, owner);
  expect(isEnabled('充值暂不可用')).toBe(false);
  // Text of the simulation mustn't appear anywhere, not even disabled.
  expect(screen.queryByText(/模拟充值/)).toBeNull();
});

test('the account panel without a client asks nothing and offers nothing', async () => {
  const { sent } = connectSandbox();
  render(<DiamondsScreen navigate={() => {}} />);
  await screen.findByText('共 0 条 · 当前显示 0 条');
  screen.getByText('等待确认');
  expect(isEnabled('充值暂不可用')).toBe(false);
  // Without a client the panel must render its empty state on its own, with no request.
  expect(sent('GET')).toEqual([]);
});
