import { expect, test } from 'vitest';

import { confirmRegistration, register } from '../../../sandbox/world/registrations';
import { connectSandbox } from '../../core/testing/sandbox';
import { connectWechat } from '../../core/testing/wechat';
import { createMemoryStore, setSecureStore } from '../../platform/secureStore.node';
import { nativePaymentQuoteForChoice } from '../../wallet/nativeCommerce/panel/nativePaymentChoice';
import { phoneCommercePorts } from '../../wallet/nativeCommerce/openNativeCommerceClient';
import { ticketOnSale } from '../testing/ticketOnSale';
import { type ActivityCashPurchaseOptions, createActivityCashPurchase } from './createActivityCashPurchase';
import { paidRecoveryPorts } from './seat/createAndroidPaidActivityRegistrationClient';

async function setUp(changes: Partial<ActivityCashPurchaseOptions> = {}) {
  setSecureStore(createMemoryStore());
  const sandbox = connectSandbox();
  const sale = ticketOnSale(sandbox, await sandbox.signIn());
  connectWechat();
  const always = () => true;
  const purchase = createActivityCashPurchase({
    ...sale.onPage,
    ...phoneCommercePorts(),
    isCurrent: always,
    commerceReady: always,
    writesAllowed: always,
    recovery: paidRecoveryPorts(),
    ...changes,
  });
  await purchase.reload();
  const { registration: client, commerce } = purchase.runtime;
  async function order() {
    const choice = (await client.begin(sale.wish)).choice!;
    return commerce.begin(nativePaymentQuoteForChoice(choice, await commerce.capability(choice)));
  }
  return { ...sandbox, ...sale, purchase, client, commerce, order };
}

test.each<Partial<ActivityCashPurchaseOptions>>([
  { native: null },
  { distribution: 'google_play' },
  { commerceReady: () => false },
])('with %o no ticket is offered', async (changes) => {
  const { purchase, client } = await setUp(changes);
  expect([purchase.state().status, client.canRegister()]).toEqual(['unavailable', false]);
});

test('a reserved seat has no payment while its price has changed or its check has failed', async () => {
  const { purchase, client, commerce, wish, ticket, faults } = await setUp();
  await client.begin(wish);
  expect(commerce.canPay()).toBe(true);
  ticket.priceMinor = 5000;
  faults.once('GET /activities/{id}', { refuse: 503 });
  for (const status of ['error', 'blocked']) {
    expect(await purchase.reload()).toMatchObject({ status });
    expect(await client.restore()).toMatchObject({ state: 'awaiting_payment', choice: null });
    expect(commerce.canPay()).toBe(false);
  }
});

test("nothing is paid where the community's merchant can't collect", async () => {
  const { client, commerce, wish, world, activity } = await setUp();
  world.payments.closedMerchants.add(activity.communityId);
  await expect(client.begin(wish)).rejects.toThrow('服务端尚未允许本报名使用微信应用付款');
  expect(commerce.canPay()).toBe(false);
});

test.each([
  ['order.payee.type', 'official'],
  ['order.money.paidMinor', 4400],
  ['order.currency', 'USD'],
])('an order whose %s is %s is refused', async (change, to) => {
  const { client, order, faults } = await setUp();
  await order();
  faults.once('GET /orders/mine/recovery', { change, to });
  await expect(client.restore()).rejects.toThrow('原订单暂时无法核对，请保留记录，不要重复付款');
  expect((await client.restore()).choice).not.toBeNull();
});

test('an order that the server has not shown keeps the seat from being ordered again', async () => {
  const { client, order, faults } = await setUp();
  faults.once('POST /commerce/app-orders', { lost: 'before' });
  await order();
  expect(await client.restore()).toMatchObject({ state: 'pending', choice: null });
});

test('without original requests only a known seat is paid, and only a paid order proves it', async () => {
  const { client, world, account, activity } = await setUp({
    recovery: { ...paidRecoveryPorts(), enabled: false },
  });
  expect(client.canRegister()).toBe(false);
  const held = register(world, account, activity);
  expect((await client.resumeKnown(held.id, held.ticketTypeId, 4500)).choice).not.toBeNull();
  confirmRegistration(world, held);
  await expect(client.restore()).rejects.toThrow('报名已确认，原付款订单关联尚未核实，请查看原记录');
  held.amountMinor = 5000;
  await expect(client.restore()).rejects.toThrow('原报名与本次票种或金额不一致，请核对原记录');
});

test('a leave to pay that comes after the app was left does not count', async () => {
  const { purchase, client, commerce, wish, faults, sent } = await setUp();
  const answer = faults.hold('GET /commerce/app-capabilities');
  const begun = client.begin(wish);
  await expect.poll(() => sent('GET /commerce/app-capabilities')).toHaveLength(1);
  purchase.suspend();
  await purchase.reload();
  answer();
  await expect(begun).rejects.toThrow('这次请求已失效');
  expect(commerce.canPay()).toBe(false);
});
