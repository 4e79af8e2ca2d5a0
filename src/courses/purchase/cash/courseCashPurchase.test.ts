import { expect, test } from 'vitest';

import type { Sandbox } from '../../../../sandbox/sandbox';
import { type Life, surviveCrashes } from '../../../core/testing/crashes';
import { connectSandbox } from '../../../core/testing/sandbox';
import { sandboxWithBuyer } from '../../../core/testing/sandboxWithBuyer';
import { unguardedRequest } from '../../../core/testing/unguardedRequest';
import { watchSessionExpiry } from '../../../core/testing/watchSessionExpiry';
import { connectWechat } from '../../../core/testing/wechat';
import { createMemoryStore, setSecureStore } from '../../../platform/secureStore.node';
import { openCourseDiamondPurchase } from '../diamond/openCourseDiamondPurchase';
import { inspectCoursePurchase } from '../inspectCoursePurchase';
import type { CourseCashPurchase } from './createCourseCashPurchase';
import { openCourseCashPurchase } from './openCourseCashPurchase';

const ORDER = 'POST /commerce/app-orders';
const CAPABILITY = 'GET /commerce/app-capabilities';
const RECONCILE = '请先核对原课程订单，不要重复购买。';
const UNVERIFIED = '暂时无法核对课程或原订单，请重试，不要重复付款。';
const NOT_COLLECTABLE = '此课程的微信购买资格尚未确认，可继续查看原订单。';
const CHANGED = '课程价格、状态或所属信息已变化，请刷新课程后重新确认。';
const always = () => true;

const buyerIn = ({ world }: Pick<Sandbox, 'world'>, token: string, title = '第一卷胶片') => ({
  accountId: world.accounts.lin.id,
  token,
  course: { ...world.courses.titled(title) },
  isCurrent: always,
  commerceReady: always,
  writesAllowed: always,
  onChange() {},
});

async function open(title?: string) {
  setSecureStore(createMemoryStore());
  const sandbox = connectSandbox();
  connectWechat();
  const buyer = buyerIn(sandbox, await sandbox.signIn(), title);
  return { ...sandbox, buyer, purchase: openCourseCashPurchase(buyer) };
}

async function order(purchase: CourseCashPurchase) {
  const { choice, message } = await purchase.reload();
  if (!choice) throw new Error(message);
  await purchase.client.begin({
    ...choice,
    collectionScene: 'community_merchant',
    providerMode: 'wechat_partner',
  });
  return choice;
}

async function buy(purchase: CourseCashPurchase): Promise<void> {
  const choice = await order(purchase);
  const { review } = await purchase.client.preparePayment(choice);
  if (review) await purchase.client.confirmPayment(choice, review);
}

test('a course is the learner’s only once the server has granted it', async () => {
  const { purchase, world } = await open();
  await expect(purchase.refreshAfterPayment()).rejects.toThrow('课程权益尚未由服务端确认');
  world.cashier.next = ['pay'];
  await buy(purchase);
  await purchase.refreshAfterPayment();
  expect([purchase.state().status, purchase.client.canPay(), world.cashier.payments]).toEqual([
    'owned',
    false,
    1,
  ]);
});

test.each([
  ['写读书笔记：从抄一句话到写一页纸', '你是课程发布者，无需重复购买。'],
  ['阳台种菜第一年', '已拥有有效课程权益，无需重复购买。'],
])('%s isn’t offered to whoever has it', async (title, message) => {
  const { purchase, sent } = await open(title);
  expect(await purchase.reload()).toMatchObject({ choice: null, message });
  expect(sent(CAPABILITY)).toEqual([]);
});

test.each([
  ['GET /courses/{id}', 'status', 'draft', CHANGED],
  ['GET /courses/{id}', 'ownerUserId', 'another', CHANGED],
  ['GET /courses/{id}', 'priceMinor', 7900, '课程价格已变化，请刷新课程后重新确认；原订单仍可恢复。'],
  ['GET /me/courses/page', 'total', 99, UNVERIFIED],
  [CAPABILITY, 'virtualProduct', false, NOT_COLLECTABLE],
])('nothing is offered when %s has %s %s', async (route, change, to, message) => {
  const { purchase, faults } = await open();
  faults.once(route, { change, to });
  expect(await purchase.reload()).toMatchObject({ choice: null, message });
  expect(purchase.client.canCreate()).toBe(false);
});

test('an entitlement that hasn’t begun neither opens the course nor lets it be bought again', async () => {
  const { purchase, faults } = await open('阳台种菜第一年');
  faults.once('GET /me/courses/page', { change: 'items.1.entitlement.startsAt', to: '2099-01-01T00:00:00Z' });
  expect((await purchase.reload()).message).toBe('当前课程权益不可用，请先核对原订单或联系社群主。');
});

test('an expired session leads to sign-in, and an overtaken check says nothing', async () => {
  const { purchase, faults } = await open();
  const expired = watchSessionExpiry();
  faults.once('GET /courses/{id}', { refuse: 401 });
  expect((await purchase.reload()).message).toBe(UNVERIFIED);
  expect(expired).toHaveBeenCalledOnce();
  const [earlier, later] = [purchase.reload(), purchase.reload()];
  await expect(earlier).rejects.toThrow('这次核对已失效');
  expect((await later).status).toBe('ready');
});

test.each([
  ['order.money.paidMinor', 7900],
  ['order.payee.type', 'official'],
  ['order.currency', 'USD'],
])('a new order whose %s is %s is never paid', async (change, to) => {
  const { purchase, faults, world } = await open();
  faults.once(ORDER, { change, to });
  await expect(buy(purchase)).rejects.toThrow();
  expect([purchase.state().message, world.cashier.openings]).toEqual([UNVERIFIED, []]);
});

test('an unpaid order blocks both ways, and a new page goes on with it only after finding it', async () => {
  const { purchase, buyer, world, sent } = await open();
  const choice = await order(purchase);
  expect(await inspectCoursePurchase(buyer)).toMatchObject({
    state: 'indeterminate',
    cash: { quote: choice },
  });
  const diamonds = openCourseDiamondPurchase(buyer, { request: unguardedRequest });
  await expect(diamonds.quote()).rejects.toThrow(RECONCILE);

  const later = openCourseCashPurchase(buyer);
  await expect(later.client.closePayment(choice)).rejects.toThrow(RECONCILE);
  expect((await later.reload()).message).toBe(RECONCILE);
  await expect(later.client.preparePayment(choice)).rejects.not.toThrow(RECONCILE);
  world.courses.titled('第一卷胶片').priceMinor = 7900;
  expect((await later.reload()).message).toBe('已有原课程订单，请先恢复原订单；现价不会替换原单金额。');
  expect(sent('POST')).toHaveLength(1);
});

test('a diamond debit blocks cash, while it runs and when it stays open', async () => {
  const { purchase, buyer, faults, sent } = await open();
  const { choice } = await purchase.reload();
  const diamonds = openCourseDiamondPurchase(buyer, { request: unguardedRequest });
  const { quote } = await diamonds.quote();
  faults.once('POST /courses/{id}/diamond-purchase', { lost: 'before' });
  const debit = diamonds.purchase(quote.quoteId);
  await expect(purchase.client.capability(choice!)).rejects.toThrow(RECONCILE);
  await debit;
  await expect(order(purchase)).rejects.toThrow(RECONCILE);
  expect(sent(ORDER)).toEqual([]);
});

test('a product of another community is refused before any request', async () => {
  const { purchase, buyer, log } = await open();
  const foreign = {
    productType: 'course',
    productId: buyer.course.id,
    communityId: buyer.accountId,
  } as const;
  await expect(purchase.client.capability(foreign)).rejects.toThrow(RECONCILE);
  expect(log).toEqual([]);
});

async function openIn({ sandbox, token }: Life) {
  (await import('../../../core/testing/wechat')).connectWechat();
  return (await import('./openCourseCashPurchase')).openCourseCashPurchase(buyerIn(sandbox, token));
}

test(
  'killed anywhere, in WeChat too, a course is ordered once and paid once',
  () =>
    surviveCrashes({
      sandbox: () => sandboxWithBuyer(() => 'pay'),
      write: async (life) => buy(await openIn(life)),
      async restart(life) {
        const { state, order: found } = await (await openIn(life)).recoverOriginal();
        expect(found?.status === 'paid').toBe(life.sandbox.world.cashier.payments > 0);
        return state === 'idle' ? 'nothing' : found?.status === 'paid' ? 'done' : 'pending';
      },
      effects: ({ world: { cashier, payments } }) =>
        Math.max(cashier.payments + cashier.refusedPayments, payments.sales.length),
    }),
  90_000,
);
