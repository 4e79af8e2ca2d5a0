/*
 * Drives the payment panel with a client from `openNativeCommerceClient`, while a sandbox plays
 * the server and the cashier. A test changes the sandbox's order, loses or holds a request, or
 * sends the app to the background, and then reads the panel's texts and buttons. The store,
 * sandbox, client and props are made anew before each test, and `mayPay` can be switched while a
 * test runs.
 */
import { act, render, screen, waitFor } from '@testing-library/react';
import { beforeEach, expect, test, vi } from 'vitest';

import { isEnabled, press, tap } from '../../../core/testing/hands';
import { postOnSale } from '../../../core/testing/postOnSale';
import { connectSandbox } from '../../../core/testing/sandbox';
import { unguardedRequest } from '../../../core/testing/unguardedRequest';
import { connectWechat } from '../../../core/testing/wechat';
import { setAppState } from '../../../platform/appLifecycle.node';
import { createMemoryStore, setSecureStore } from '../../../platform/secureStore.node';
import { AndroidNativePaymentPanel, type AndroidNativePaymentPanelProps } from './AndroidNativePaymentPanel';
import { openNativeCommerceClient } from '../openNativeCommerceClient';

const UNPAID = '原订单尚未确认付款，可重新核对付款信息；请勿重复下单。';
const UNCHECKED = '付款信息暂时无法核对，请查询原订单，先不要再次付款。';

let sandbox: ReturnType<typeof connectSandbox>;
let props: AndroidNativePaymentPanelProps;
let mayPay: boolean;

beforeEach(async () => {
  setSecureStore(createMemoryStore());
  sandbox = connectSandbox();
  connectWechat();
  mayPay = true;
  const accountId = sandbox.world.accounts.lin.id;
  const client = openNativeCommerceClient({
    accountId,
    token: await sandbox.signIn(),
    request: unguardedRequest,
    isCurrent: () => true,
    isContractAvailable: () => true,
    canCreateOrders: () => true,
    // Read at the time of the call, so a test can withdraw the permission between two renders.
    canPay: () => mayPay,
  });
  const { choice } = postOnSale(sandbox);
  props = { accountId, choice, client, enabled: true, onOrders: vi.fn(), onRefresh: vi.fn() };
});

const panel = (change: Partial<AndroidNativePaymentPanelProps> = {}) => (
  <AndroidNativePaymentPanel {...props} {...change} />
);
/**
 * A function, since there is no sale until the panel has ordered. What a test sets on the result
 * changes the server's order, not the copy on the phone.
 */
const order = () => sandbox.world.payments.sales[0]!.order;

/**
 * Goes as far as the confirmation. By then the order exists at the server, but WeChat hasn't been
 * opened.
 */
async function review(change?: Partial<AndroidNativePaymentPanelProps>) {
  render(panel(change));
  await press('查看付款信息');
  await screen.findByText('请核对金额和收款方，确认后将打开微信。');
}

// The rows also differ in how the refresh of the content ends. When it fails, the message still
// has to say that the order is paid, and in both cases the way to a second payment stays shut.
test.each([
  [false, '已核对原订单付款状态，请以最新内容权限为准。', async () => {}],
  [true, '原订单已付款，内容暂未刷新，请查看原订单，不要再次付款。', () => Promise.reject(new Error())],
])('a payment is found on return (the app first: %s) and ends in "%s"', async (appFirst, end, refresh) => {
  Object.assign(sandbox.world.cashier, { appFirst, next: ['pay'] });
  const onRefresh = vi.fn(refresh);
  await review({ onRefresh });
  for (const text of [order().subjectTitle, '收款方：山野徒步社工作室', '¥3.00']) screen.getByText(text);
  await press('确认并前往微信');
  await screen.findByText(end);
  expect(onRefresh).toHaveBeenCalledOnce();
  expect(isEnabled('查看付款信息')).toBe(false);
  await press('查看原订单');
  expect(props.onOrders).toHaveBeenCalledWith(order().id);
});

// Going to the background discards the review at once. Coming back starts a recovery by itself,
// which finds the order still unpaid and lets the member continue.
test('leaving the app drops the confirmation, and a closed order ends the purchase', async () => {
  await review();
  act(() => setAppState('background'));
  screen.getByText('已离开付款确认，返回后请重新核对原订单。');
  expect(screen.queryByText('确认并前往微信')).toBeNull();
  act(() => setAppState('active'));
  await screen.findByText(UNPAID);
  expect(isEnabled('查看付款信息')).toBe(true);
  order().status = 'closed';
  await press('查询原订单');
  await screen.findByText('原订单已结束，请在我的订单中查看详情。');
});

// The payee changes after the member has seen it, so the confirmation is refused and a new review
// is needed. The later title holds a right-to-left override, which could make it read differently
// from what it is; it ends in the general failure, and the cashier is never opened.
test('a changed payee is shown anew before WeChat opens, and a disguised title never', async () => {
  await review();
  order().payee.displayName = '别的商户';
  await press('确认并前往微信');
  await screen.findByText('付款信息已变化，请重新核对金额和收款方后确认。');
  await press('查看付款信息');
  await screen.findByText('收款方：别的商户');
  await press('取消本次确认');
  order().subjectTitle = '七件事\u202e';
  await press('查看付款信息');
  await screen.findByText(UNCHECKED);
  expect(sandbox.world.cashier.openings).toEqual([]);
});

// The request is lost on its way, so the phone knows that it asked for an order but has none to
// show. Continuing stays disabled, unlike for a member who never asked.
test('an order that never arrived cannot be continued', async () => {
  sandbox.faults.once('POST /commerce/app-orders', { lost: 'before' });
  render(panel());
  await press('查看付款信息');
  await screen.findByText(UNPAID);
  expect(isEnabled('查看付款信息')).toBe(false);
});

// The held answer leaves the action waiting at a known point. Cancelling doesn't end the request,
// so the button comes back only after `answer()`; the action then sees that it is outdated and
// stops before it sends an order.
test('cancelled while the server is asked, nothing is ordered, and after the yes nothing paid', async () => {
  const answer = sandbox.faults.hold('GET /commerce/app-capabilities');
  render(panel());
  await press('查看付款信息');
  await press('取消本次确认');
  answer();
  await waitFor(() => expect(isEnabled('查看付款信息')).toBe(true));
  screen.getByText('已取消本次确认，原订单保留，可在我的订单中查看。');
  expect(sandbox.sent('POST')).toEqual([]);

  tap('查看付款信息');
  await screen.findByText('确认并前往微信');
  tap('确认并前往微信', 150);
  // The second tap of a double tap is no yes.
  screen.getByText('请核对金额和收款方，确认后将打开微信。');
  // Confirming asks for the capabilities again, which gives a second point at which to cancel,
  // this time just before WeChat would open.
  const answerAgain = sandbox.faults.hold('GET /commerce/app-capabilities');
  await press('确认并前往微信');
  await press('取消本次确认');
  answerAgain();
  await waitFor(() => expect(isEnabled('查看付款信息')).toBe(true));
  expect(sandbox.world.cashier.openings).toEqual([]);
});

// The copied choice has the same JSON text, so the panel keeps its session, and a running action
// keeps the panel enabled although `canPay` is false. The permission has to be back before the
// answer arrives, because the action checks it again then.
test('a client that cannot pay while it asks for leave keeps its answer when the page is drawn again', async () => {
  const answer = sandbox.faults.hold('GET /commerce/app-capabilities');
  const { rerender } = render(panel());
  await press('查看付款信息');
  mayPay = false;
  rerender(panel({ choice: { ...props.choice } }));
  mayPay = true;
  answer();
  await screen.findByText('确认并前往微信');
});

// An amount of 0 is no price, so no session is started. With a price but not enabled, the notice
// stands alone without buttons; once enabled, the session opens and finds no order.
test('nothing is offered without a price, or until the screen allows it', async () => {
  const { rerender } = render(panel({ choice: { ...props.choice, expectedAmountMinor: 0 } }));
  screen.getByText('金额或内容暂时无法确认，请返回内容页刷新。');
  rerender(panel({ enabled: false }));
  screen.getByText('微信付款暂未开放，可查看已有订单。');
  expect(screen.queryByRole('button')).toBeNull();
  rerender(panel());
  await screen.findByText('继续将创建待付款订单，不会立即扣款。');
});
