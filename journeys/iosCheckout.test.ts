/*
 * Drives the hosted checkout from an order that was left unpaid. `unpaidHostedOrder` gives both
 * the state to put on the phone and `pay`, so the money moves outside the app. The first check
 * loses its replies, and the second one finds the payment.
 */
import { expect, test } from 'vitest';

import { unpaidHostedOrder } from '../src/ios/testing/unpaidHostedOrder';
import { startPhone } from './phone';

const phone = startPhone();
const { button, text } = phone;
const { world, faults } = phone.sandbox;
const STATUS = 'GET /payments/yeepay/orders/{id}';

test('a payment at the hosted checkout is found after a restart, though a reply is lost', async () => {
  const { stored, pay } = unpaidHostedOrder(world);
  await phone.wipe(stored);
  await phone.signIn();
  await phone.restart('#ios-open/bench/checkout');
  await text('付款结果还没确认，请查询原订单，先不要重复付款').waitFor();

  pay();
  // The app asks a second time by itself.
  faults.once(STATUS, { lost: 'after' });
  faults.once(STATUS, { lost: 'after' });
  await button('核验状态').click();
  await text('支付结果还没确认，请查询原订单，先不要重复付款').waitFor();
  await button('核验状态').click();
  await text('支付已确认，社群会员已开通').waitFor();
  await text('pending: none').waitFor();
  // No prepare request may go out, because the app has to ask about the stored order instead of
  // starting another payment.
  expect(phone.sandbox.sent('POST /payments/yeepay/orders/{id}/prepare')).toEqual([]);
});
