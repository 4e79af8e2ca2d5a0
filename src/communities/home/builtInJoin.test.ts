import { expect, test, vi } from 'vitest';

import { connectSandbox } from '../../core/testing/sandbox';
import { unguardedRequest } from '../../core/testing/unguardedRequest';
import { builtInJoin, type JoinMeans } from './builtInJoin';

/** The page holds the community for free, and the server asks for money, through the channel of `payment`. */
async function open(payment?: object) {
  const sandbox = connectSandbox();
  const { id, name } = sandbox.world.communities.solo;
  if (payment) sandbox.faults.once('POST /orders', { change: 'payment', to: { id: 'p', ...payment } });
  const means = {
    token: await sandbox.signIn(),
    request: unguardedRequest,
    acceptanceSandbox: true,
    hasAgreed: true,
    acceptance: { recordPurchase: vi.fn(() => '已模拟'), simulateAction: () => '' },
    store: { startPurchase: vi.fn(async () => {}) },
    payments: { startProviderPayment: vi.fn(async () => '已打开') },
  };
  const join = (changes: Partial<JoinMeans> = {}, joinFeeMinor = 0) =>
    builtInJoin({ id, name, joinFeeMinor }, { ...means, ...changes });
  return { ...sandbox, ...means, id, name, join };
}

const apple = { channel: 'apple_iap', clientPayload: { productId: 'vip', appAccountToken: 'a' } };
const google = { channel: 'google_play', clientPayload: { productId: 'vip', obfuscatedAccountId: 'g' } };

test('a paid join is only played through, in diamonds rounded up', async () => {
  const { join, acceptance, name, log } = await open();
  expect(await join({ acceptanceSandbox: false }, 101)).toEqual({
    message: '当前 TestFlight 候选版本暂未开放付费加入，且不会创建订单',
  });
  await expect(join({ acceptance: null }, 101)).rejects.toThrow('全功能验收沙箱未安全启用');
  expect(await join({}, 101)).toEqual({ message: '已模拟', membership: 'simulated' });
  expect(acceptance.recordPurchase.mock.calls).toEqual([
    [{ title: name, subjectType: 'community', paidDiamondCost: 3 }],
  ]);
  expect(log).toEqual([]);
});

test('an order for the hosted checkout is handed over, and makes nobody a member', async () => {
  const { join, payments, world, id } = await open();
  expect(await join()).toEqual({ message: '已打开' });
  expect(payments.startProviderPayment.mock.lastCall).toMatchObject([
    {
      intent: { order: { id: world.payments.sales[0]!.order.id } },
      successMessage: '支付已确认，社群会员已开通',
      targetEntityId: id,
    },
  ]);
});

test.each([
  [apple, { productType: 'subs', consumable: false, appleAccountToken: 'a' }],
  [google, { consumable: true, googleObfuscatedAccountId: 'g' }],
])('an order of %j goes to the store', async (payment, purchase) => {
  const { join, store, world, id } = await open(payment);
  await join();
  const recordId = world.payments.sales[0]!.order.id;
  expect(store.startPurchase.mock.lastCall).toMatchObject([{ ...purchase, recordId, targetEntityId: id }]);
});

test.each([
  ['Apple IAP 社群会员商品配置不完整', { ...google, channel: 'apple_iap' }],
  ['Google Play 社群会员商品配置不完整', { ...apple, channel: 'google_play' }],
  ['应用商店购买能力未安全启用', apple],
  ['外部支付能力未安全启用', undefined],
])('a checkout is refused with %s', async (sentence, payment) => {
  const { join } = await open(payment);
  await expect(join({ store: null, payments: null })).rejects.toThrow(sentence);
});
