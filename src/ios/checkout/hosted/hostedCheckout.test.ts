import { expect, test, vi } from 'vitest';

import { securePaymentStorage as storage } from '../../../core/session/sessionStorage';
import { surviveCrashes } from '../../../core/testing/crashes';
import { testReader } from '../../../core/testing/replies';
import { connectSandbox } from '../../../core/testing/sandbox';
import { openedUrls, setCanOpen } from '../../../platform/links.node';
import { openPayer, orderMembership } from '../../testing/openPayer';
import { readOrderIntent } from '../orderIntent';
import { selectTrustedCheckoutUrl } from './checkoutRules';
import { refreshProviderPaymentStatus } from './paymentStatus';
import { parsePendingProviderPayment } from './providerPaymentRecord';
import { retryPendingProviderPayment, startProviderPayment } from './startProviderPayment';

const STATUS = 'GET /payments/yeepay/orders/{id}';
const PREPARE = 'POST /payments/yeepay/orders/{id}/prepare';
const CONFIRM = 'POST /payments/development/confirm';

async function open({ isDevelopment = false, guarded = false } = {}) {
  const sandbox = connectSandbox();
  sandbox.world.hostedCheckout.isDevelopment = isDevelopment;
  const token = await sandbox.signIn();
  const payer = openPayer(sandbox, token, guarded);
  const request = await orderMembership(sandbox, token);
  const start = () => startProviderPayment(payer, request);
  return { ...sandbox, token, payer, request, start, banner: payer.state.getSnapshot };
}

const bare = { order: { id: 'o' }, payment: { id: 'p', channel: 'wechat' } };
const withPayment = (text: string | null, clientPayload: unknown) => ({
  ...bare,
  payment: { ...bare.payment, developmentConfirmToken: text, clientPayload },
});
const payloadOf = (text?: string | null) => ({
  productId: text,
  appAccountToken: text,
  obfuscatedAccountId: text,
});
testReader(
  'an order with its payment',
  readOrderIntent,
  withPayment('t', payloadOf('x')),
  withPayment(null, payloadOf(null)),
  withPayment(null, payloadOf()),
  withPayment(null, null),
  bare,
);

test.each([
  [{ appPayUrl: 'http://pay.cn', payUrl: 'weixin://wap/pay?a=1' }, 'weixin://wap/pay?a=1'],
  [{ redirectUrl: 'alipays://b', checkoutUrl: ' HTTPS://pay.cn/a ' }, 'HTTPS://pay.cn/a'],
  [
    { appPayUrl: ' ', checkoutUrl: 'pay', cashierUrl: 'alipay://a', payUrl: 'javascript:1', redirectUrl: 7 },
    null,
  ],
])('the checkout of %j is %s', (payload, url) => expect(selectTrustedCheckoutUrl(payload)).toBe(url));

test.each([{ version: 2 }, { orderId: '' }, { successMessage: null }, { targetScreen: 'nowhere' }])(
  'a record with %j counts as none',
  (change) => {
    const record = {
      version: 1,
      ownerUserId: 'u',
      orderId: 'o',
      successMessage: '好',
      targetScreen: 'plaza',
    };
    expect(parsePendingProviderPayment(JSON.stringify(record))).toEqual(record);
    expect(parsePendingProviderPayment(JSON.stringify({ ...record, ...change }))).toBeNull();
  },
);

test('an open order blocks another, may be opened again, and ends on the word of the server', async () => {
  const sandbox = await open();
  const { world, payer, request, token, sent, banner } = sandbox;
  const community = world.communities.solo;
  expect(await sandbox.start()).toBe('已打开付款页面，返回后会更新付款结果');
  await expect(startProviderPayment(payer, await orderMembership(sandbox, token))).rejects.toThrow(
    '有一笔付款还没确认，请先查看原订单',
  );
  await startProviderPayment(openPayer(sandbox, token), { ...request, successMessage: '别的' });
  const key = `mobile-provider-${request.intent.order.id}`;
  expect(sent(PREPARE).map((one) => one.key)).toEqual([key, key]);
  expect(openedUrls).toEqual([expect.stringMatching(/^weixin:/), openedUrls[0]]);
  expect(await payer.stored()).toMatchObject({ successMessage: '会员已开通' });

  world.cashier.pay(world.cashier.orders.find(({ prepayId }) => openedUrls[0]!.endsWith(prepayId))!);
  await Promise.all([refreshProviderPaymentStatus(payer), refreshProviderPaymentStatus(payer)]);
  expect(sent(STATUS)).toHaveLength(1);
  expect(banner()).toMatchObject({ pending: null, message: '会员已开通', tone: 'success' });
  expect(await payer.stored()).toBeNull();
  expect(community.members.map(({ accountId }) => accountId)).toContain(payer.userId);
});

test.each([
  [{ sandbox: true, payUrl: 'https://pay.cn' }, '测试订单已创建，正在查询结果'],
  [{ payUrl: 'http://pay.cn' }, '暂时无法发起付款，请稍后查看原订单'],
  [null, '暂时无法发起付款，请稍后查看原订单'],
  [{ payUrl: 'alipays://pay' }, '当前设备无法打开支付收银台，请检查支付应用或网络'],
])('a checkout of %j opens nothing and keeps the record', async (to, sentence) => {
  const { faults, start, payer } = await open();
  setCanOpen((url) => url.startsWith('http'));
  faults.once(PREPARE, { change: 'clientPayload', to });
  expect(await start().catch((error: Error) => error.message)).toBe(sentence);
  expect(openedUrls).toEqual([]);
  expect(await payer.stored()).not.toBeNull();
});

test("an app store's order is refused, and this build's guard lets no checkout be prepared", async () => {
  const { payer, request, start, sent } = await open({ guarded: true });
  const intent = { ...request.intent, payment: { id: 'p', channel: 'apple_iap' } };
  await expect(startProviderPayment(payer, { ...request, intent })).rejects.toThrow(
    '请通过对应的应用商店完成这笔付款',
  );
  await expect(start()).rejects.toThrow();
  expect([sent(PREPARE), openedUrls]).toEqual([[], []]);
});

test('a development order completes only when the server says it is paid', async () => {
  const { faults, start, payer, banner } = await open({ isDevelopment: true });
  faults.once(CONFIRM, { change: 'status', to: 'pending_payment' });
  await expect(start()).rejects.toThrow('测试付款结果尚未确认');
  expect(await payer.stored()).toBeNull();
  expect(await start()).toBe('会员已开通');
  expect([banner().lastCompleted?.successMessage, await payer.stored(), openedUrls]).toEqual([
    '会员已开通',
    null,
    [],
  ]);
});

test('a closed order is forgotten, but recorded again if the server still opens its checkout', async () => {
  const { faults, start, payer, world, banner } = await open();
  await start();
  faults.once(STATUS, { change: 'status', to: 'closed' });
  await retryPendingProviderPayment(payer);
  expect(openedUrls).toHaveLength(2);
  expect(await payer.stored()).toMatchObject({ orderId: banner().pending!.orderId });

  const sale = world.payments.sales[0]!;
  world.payments.ask(sale, sale.payment!, true);
  await expect(retryPendingProviderPayment(payer)).rejects.toThrow('暂时无法发起付款，请稍后查看原订单');
  expect(banner()).toMatchObject({ message: '支付机构已关闭或拒绝该订单，未发放任何权益', tone: 'error' });
  await retryPendingProviderPayment(payer);
  expect(banner().message).toBe('当前没有待核验的微信/支付宝订单');
});

test('a forgotten record is stored again before its checkout opens', async () => {
  const { faults, start, payer } = await open();
  await start();
  faults.once(STATUS, { change: 'status', to: 'closed' });
  vi.spyOn(storage, 'write').mockRejectedValueOnce(new Error('full'));
  await expect(retryPendingProviderPayment(payer)).rejects.toThrow('full');
  expect(openedUrls).toHaveLength(1);
});

test('a record that the storage refused is stored before a second start opens the checkout', async () => {
  const { start, payer, sent } = await open();
  vi.spyOn(storage, 'write').mockRejectedValueOnce(new Error('full'));
  await expect(start()).rejects.toThrow('full');
  expect(sent(PREPARE)).toEqual([]);
  await start();
  expect(await payer.stored()).not.toBeNull();
});

test('a late answer about a finished order leaves the record of the next one', async () => {
  const sandbox = await open();
  const { faults, start, payer, token, world } = sandbox;
  const next = await orderMembership(sandbox, token);
  await start();
  const first = payer.current()!;
  world.cashier.pay(world.payments.sales[1]!.payment!.atCashier);
  const release = faults.hold(STATUS);
  const reading = refreshProviderPaymentStatus(payer);
  expect(await start()).toBe(first.successMessage);
  await startProviderPayment(payer, next);
  release();
  await reading;
  expect(await payer.stored()).toMatchObject({ orderId: next.intent.order.id });
});

test(
  'a hosted checkout is paid once, wherever the app is killed',
  () =>
    surviveCrashes({
      effects: ({ world }) => world.cashier.payments,
      async write({ sandbox, token }) {
        const { openPayer, orderMembership } = await import('../../testing/openPayer');
        const { links } = await import('../../../platform/links');
        const { cashier } = sandbox.world;
        links.open = async (url) => cashier.pay(cashier.orders.find((one) => url.endsWith(one.prepayId))!);
        const payer = openPayer(sandbox, token);
        const { startProviderPayment } = await import('./startProviderPayment');
        await startProviderPayment(payer, await orderMembership(sandbox, token));
        await (await import('./paymentStatus')).refreshProviderPaymentStatus(payer);
      },
      async restart({ sandbox, token }) {
        const payer = (await import('../../testing/openPayer')).openPayer(sandbox, token);
        await (await import('./paymentStatus')).restoreProviderPayment(payer);
        return payer.current() ? 'pending' : payer.state.getSnapshot().lastCompleted ? 'done' : 'nothing';
      },
    }),
  120_000,
);
