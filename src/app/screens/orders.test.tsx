/*
 * Takes the orders area through its list, an open order with its refund and invoice forms, and the
 * refund list. `openOrders` arrives from the diamonds route, which gives the way back somewhere to
 * lead, and answers the question about discarding with no. Several tests count requests to tell a
 * kept list from one that was read again, or put faults on single replies to see which data
 * survives. The last group checks, without a screen, where invoices lead back to.
 */
import { act, fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { isEnabled, press, type } from '../../core/testing/hands';
import { setAppState } from '../../platform/appLifecycle.node';
import { AndroidNavigationContext } from '../../navigation/navigationContext';
import { createAndroidNavigationState } from '../navigation/createAndroidNavigationState';
import { createRoute, type Route } from '../../navigation/routes';
import { refundScene } from '../../commerce/testing/refundScene';
import { AndroidOrdersEntry } from '../../commerce/orders/AndroidOrdersEntry';
import { androidInvoiceReturn } from '../../commerce/orders/ordersBack';

const LIST = 'GET /orders/mine/page';

async function openOrders(entityId?: string) {
  const scene = await refundScene();
  const confirmDiscard = vi.fn(async () => false);
  const navigation = createAndroidNavigationState(confirmDiscard);
  // The earlier route must exist before the move. Without an id the move opens the list, otherwise
  // an order or a named list.
  navigation.synchronize('session', { screen: 'diamonds' });
  await navigation.move(createRoute('orders', entityId), () => {});
  const navigate = vi.fn();
  render(
    <AndroidNavigationContext.Provider value={navigation}>
      <AndroidOrdersEntry accountId={scene.accountId} token={scene.token} navigate={navigate} />
    </AndroidNavigationContext.Provider>,
  );
  const back = () =>
    act(
      async () =>
        void navigation.back(
          null,
          () => {},
          () => {},
        ),
    );
  return { ...scene, navigate, confirmDiscard, back };
}

/**
 * The second step is awaited, so that updates which follow the return to the foreground are
 * applied before the test goes on.
 */
async function leaveAndReturn() {
  act(() => setAppState('background'));
  await act(async () => setAppState('active'));
}

test('the list rests under an open order, whose own button asks about a half-filled refund', async () => {
  const { sent, order, confirmDiscard, back, navigate } = await openOrders();
  await press(order.subjectTitle);
  await screen.findByText('原订单金额：¥99.00');
  await leaveAndReturn();
  await screen.findByText('支付方式：微信支付');
  // One read for opening the order and one for coming back to the app.
  expect(sent('GET /orders/{id}')).toHaveLength(2);

  await press('退款申请与申诉');
  await screen.findByText('填写退款申请');
  type('说明原因，最多2000字', '买重了');
  // The answer is no, so the order stays open. The phone's back step afterwards closes it without
  // a second question, and the list has been read only once because it was kept underneath.
  await press('返回订单列表');
  screen.getByText('订单详情');
  await back();
  expect(screen.queryByText('订单详情')).toBeNull();
  expect([confirmDiscard.mock.calls.length, sent(LIST).length]).toEqual([1, 1]);
  await press('返回钻石账户');
  expect(navigate).toHaveBeenCalledWith('diamonds', undefined);
});

test('a half-filled invoice outlasts another app and a refresh, and is asked about even while the order is read', async () => {
  const { order, confirmDiscard, faults } = await openOrders();
  await press(order.subjectTitle);
  await press('申请或查看本单发票');
  // Waits until the draft can be saved, so that typing doesn't start in a form that is still being
  // prepared.
  await expect.poll(() => isEnabled('保存本机开票草稿')).toBe(true);
  const title = () => screen.getByPlaceholderText<HTMLInputElement>('发票抬头').value;
  type('发票抬头', '城南书店');
  await leaveAndReturn();
  await screen.findByText('支付方式：微信支付');
  expect(title()).toBe('城南书店');

  // While the order is read the form is off the screen, but its text still counts as unsaved:
  // leaving must ask, and the title must come back with the reply.
  const answer = faults.hold('GET /orders/{id}');
  await press('刷新原订单');
  expect(screen.queryByPlaceholderText('发票抬头')).toBeNull();
  await press('返回订单列表');
  expect(confirmDiscard).toHaveBeenCalledOnce();
  answer();
  await screen.findByText('支付方式：微信支付');
  expect(title()).toBe('城南书店');
});

test('a failed refresh keeps the rows, unless the right to them is gone', async () => {
  const { faults } = await openOrders();
  await screen.findByText('中秋夜游城墙');
  // A total of -1 makes the reply unusable, which says nothing about the member's rights, so the
  // old rows stay with a note. The 403 afterwards does, and the rows have to go.
  faults.once(LIST, { change: 'total', to: -1 });
  await leaveAndReturn();
  await screen.findByText(/ 当前显示的是上次加载的记录，请联网后刷新。$/);
  faults.once(LIST, { refuse: 403 });
  await press('重新加载订单');
  await screen.findByText('未获得授权，请联系管理员或社群主');
  expect(screen.queryByText('中秋夜游城墙')).toBeNull();
});

test('an id that is neither an order nor exactly a list asks the server nothing', async () => {
  // Differs from the valid id in the refunds test only by its capital letter. Matching is exact,
  // and the empty log shows that the id was rejected before any request.
  const { log } = await openOrders('After-sales:refunds');
  screen.getByText('订单编号无效，请返回订单列表重新查看。');
  expect([isEnabled('刷新原订单'), screen.queryByText('退款申请与申诉'), log]).toEqual([false, null, []]);
});

test('refunds show yuan only for an order paid in money, and lead back to the list', async () => {
  const { back, faults } = await openOrders('after-sales:refunds');
  // The same button label can occur on several cards, so the card is found by its reason first and
  // the button is looked up inside it.
  const openAmounts = async (reason: string) => {
    const card = (await screen.findByText(reason)).parentElement!;
    fireEvent.click(card.querySelector('[aria-label=查看退款金额]')!);
  };
  await openAmounts('当天暴雨，活动取消了。');
  await screen.findByText('已记录退款金额：¥128.00');
  await openAmounts('孩子要回老家，没法参加。');
  await screen.findByText('退钻数量请以原订单和钻石账户明细为准。');
  // The first card showed ¥128.00 a moment ago. That no yuan sign is left shows that opening one
  // card's amounts closes the other's.
  expect(screen.queryByText(/¥/)).toBeNull();
  // The currency comes from the original order. When that can't be read, the card has to say so
  // instead of assuming yuan.
  faults.once('GET /orders/{id}', { refuse: 404 });
  await openAmounts('当天暴雨，活动取消了。');
  await screen.findByText('金额币种暂未核对，请查看原订单。');
  await back();
  await screen.findByText('中秋夜游城墙');
});

// An order or the plain order list leads back to itself, with a label to match. The refund list
// and a missing previous route both fall back to the account page, so the target isn't simply the
// previous route.
test.each<[Route | null, Route, string]>([
  [null, { screen: 'account' }, '返回我的'],
  [{ screen: 'orders', entityId: 'after-sales:refunds' }, { screen: 'account' }, '返回我的'],
  [{ screen: 'orders', entityId: 'one' }, { screen: 'orders', entityId: 'one' }, '返回订单详情'],
  [{ screen: 'orders' }, { screen: 'orders' }, '返回我的订单'],
  [{ screen: 'diamonds' }, { screen: 'diamonds' }, '返回上一页'],
])('invoices that were opened from %o lead back to %o', (previous, target, backLabel) => {
  expect(androidInvoiceReturn(previous)).toEqual({ target, backLabel });
});
