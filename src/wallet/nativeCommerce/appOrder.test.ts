/*
 * Runs the commerce client against a sandbox server and a test WeChat. Tests judge it by its
 * answers, by the requests in the sandbox's log and by what the cashier and the sales hold. Each
 * test starts with an empty secure store, a new sandbox, one signed-in buyer and one post on sale.
 * A client made by another `open` call shares only that store and server, so it stands for a page
 * opened again.
 */
import { beforeEach, describe, expect, test } from 'vitest';

import { uuid } from '../../core/ids';
import { securePaymentStorage } from '../../core/session/sessionStorage';
import { postOnSale } from '../../core/testing/postOnSale';
import { connectSandbox } from '../../core/testing/sandbox';
import { unguardedRequest } from '../../core/testing/unguardedRequest';
import { watchSessionExpiry } from '../../core/testing/watchSessionExpiry';
import { connectWechat } from '../../core/testing/wechat';
import { createMemoryStore, setSecureStore } from '../../platform/secureStore.node';
import { fitsMerchantSale, isMerchantCapability } from './merchantCommerce';
import type { NativeCommerceQuote } from './nativeCommerceQuote';
import { communityPlanStorageKey, legacyNativeCommerceStorageKey } from './nativeOrderJournal';
import { NativePaymentReconfirmationRequired } from './payment/nativePaymentOrder';
import {
  type MemberCommerce,
  openNativeCommerceClient,
  phoneCommercePorts,
} from './openNativeCommerceClient';

const ORDER = 'POST /commerce/app-orders';
const PAYMENT = 'POST /payment-orders';
const ATTEMPT = 'POST /payment-orders/{id}/attempts';
const QUERY = 'POST /payment-orders/{id}/query';
const CLOSE = 'POST /payment-orders/{id}/close';

let sandbox: ReturnType<typeof connectSandbox>;
let token: string;
let accountId: string;
let quote: NativeCommerceQuote;

beforeEach(async () => {
  setSecureStore(createMemoryStore());
  sandbox = connectSandbox();
  token = await sandbox.signIn();
  accountId = sandbox.world.accounts.lin.id;
  quote = postOnSale(sandbox).quote;
  connectWechat();
});

const always = () => true;
/**
 * Each gate is open by default, and a test changes only the ones it is about. `unguardedRequest`
 * is needed because the phone's own request refuses to order a post, as a test below shows.
 */
const open = (change: Partial<MemberCommerce> = {}) =>
  openNativeCommerceClient({
    accountId,
    token,
    request: unguardedRequest,
    isCurrent: always,
    isContractAvailable: always,
    canCreateOrders: always,
    canPay: always,
    ...change,
  });
/**
 * Looks at the first sale anew each time and assumes there is one, so call it only after an order
 * has reached the server.
 */
const sale = () => sandbox.world.payments.sales[0]!;

/**
 * Takes a client up to the point of confirming. The `!` hides a missing review: when the payment
 * or attempt request was lost, `review` is undefined, and the test for that relies on it.
 */
async function reviewed(client = open()) {
  await client.begin(quote);
  const { review } = await client.preparePayment(quote);
  return { client, review: review! };
}

describe('the order', () => {
  test('is placed once, and a later price does not replace it', async () => {
    const client = open();
    // With nothing stored, recovery answers `idle` without sending a request, hence the empty log.
    expect(await client.recover(quote)).toMatchObject({ state: 'idle', canCreateNewOrder: false });
    expect(sandbox.log).toEqual([]);
    const { order } = await client.begin(quote);
    // The second call names a price of 1 but gets the first order back, and the single POST shows
    // that nothing was ordered for the new price.
    expect(await client.begin({ ...quote, expectedAmountMinor: 1 })).toMatchObject({ order });
    expect(order).toMatchObject({ status: 'pending_payment', payee: { type: 'merchant' } });
    expect(sandbox.sent('POST')).toHaveLength(1);
  });

  // The expected state depends on whether the server took the order. Lost before or refused, there
  // is none to find, so it stays `pending`. When only the reply was lost or altered, the lookup
  // finds the order and records it.
  test.each([
    ['lost on the way', { lost: 'before' }, 'pending'],
    ['refused', { refuse: 409 }, 'pending'],
    ['answered into the void', { lost: 'after' }, 'order_recorded'],
    ['answered with another price', { change: 'order.money.paidMinor', to: 1 }, 'order_recorded'],
  ] as const)('%s is looked up and never sent again', async (_, fault, state) => {
    // The fault strikes once, so a second POST would get through. The count of one therefore
    // proves that the second client, which knows only what was stored, didn't send it.
    sandbox.faults.once(ORDER, fault);
    expect(await open().begin(quote)).toMatchObject({ state });
    expect(await open().begin(quote)).toMatchObject({ state });
    expect(sandbox.sent(ORDER)).toHaveLength(1);
  });

  test('of a post is refused unsent in this build, and stays pending', async () => {
    const client = open({ request: phoneCommercePorts().request });
    // The request is refused only after the attempt was stored, so the answer is `pending`, not
    // `idle`, though no POST went out.
    expect(await client.begin(quote)).toMatchObject({ state: 'pending', order: null });
    expect(await client.preparePayment(quote)).toMatchObject({ state: 'pending' });
    expect(sandbox.sent('POST')).toEqual([]);
  });

  // Each row must fail before anything is stored. The third allows ordering only while the log is
  // empty, so it passes at first and fails once a request has gone out: the permission has to be
  // asked again. The fifth makes a key that contains the session token. The last two change the
  // server instead of the client, closing the merchant or raising the price by 1 after the quote
  // was taken.
  test.each<[string, () => Partial<MemberCommerce> | void]>([
    ['当前尚未开放微信下单', () => ({ distribution: 'google_play' })],
    ['当前尚未开放微信下单', () => ({ isContractAvailable: undefined })],
    ['当前尚未开放微信下单', () => ({ canCreateOrders: () => sandbox.log.length === 0 })],
    ['账号或页面已变化', () => ({ isCurrent: () => false })],
    ['微信订单暂时无法确认', () => ({ newKey: () => `key-${token}` })],
    ['当前收款条件已变化', () => void sandbox.world.payments.closedMerchants.add(quote.communityId!)],
    ['内容报价或阅读资格已变化', () => void (postOnSale(sandbox).post.paid!.priceMinor += 1)],
  ])('leaves no trace when it ends in "%s"', async (sentence, arrange) => {
    await expect(open(arrange() ?? {}).begin(quote)).rejects.toThrow(sentence);
    expect(await open().recover(quote)).toMatchObject({ state: 'idle' });
    expect(sandbox.sent('POST')).toEqual([]);
  });

  test('keeps a second client out, and is found again after its page has gone', async () => {
    // Not awaited, because the second client has to come while this one is still at work. Its page
    // stops being current once the order has been sent, so it fails although the server has the
    // sale.
    const first = open({ isCurrent: () => sandbox.sent(ORDER).length === 0 }).begin(quote);
    await expect(open().recover(quote)).rejects.toThrow('正在核对原订单，请勿重复操作');
    await expect(first).rejects.toThrow('账号或页面已变化，原订单记录仍会保留');
    expect(await open().recover(quote)).toMatchObject({ order: { id: sale().order.id } });
  });

  test('is not taken with another payment record, and a 401 leads to sign-in', async () => {
    const expired = watchSessionExpiry();
    await open().begin(quote);
    // The stored record already names the earlier payment, so a reply that names another one must
    // be refused rather than adopted.
    sale().commercePayment.id = uuid();
    await expect(open().recover(quote)).rejects.toThrow('原订单的付款记录不一致');
    sandbox.faults.once('GET /orders/mine/recovery', { refuse: 401 });
    await expect(open().recover(quote)).rejects.toThrow('原订单暂时无法核对');
    expect(expired).toHaveBeenCalledOnce();
  });
});

describe('the payment', () => {
  test('opens WeChat once for a review, and asks the server afterwards', async () => {
    const { cashier } = sandbox.world;
    // With `notifies` off the server doesn't hear of the payment by itself, so `paid` can come
    // only from the client's own query.
    Object.assign(cashier, { next: ['pay'], notifies: false });
    const { client, review } = await reviewed();
    expect(await client.confirmPayment(quote, review)).toMatchObject({ order: { status: 'paid' } });
    await expect(client.confirmPayment(quote, review)).rejects.toThrow('付款确认已失效');
    // The order is paid by now, so closing has to end without a request. The three numbers below
    // are openings, payments and closes sent.
    await client.closePayment(quote);
    expect([cashier.openings.length, cashier.payments, sandbox.sent(CLOSE).length]).toEqual([1, 1, 0]);
  });

  // Lost `after` it took effect, the payment or attempt is found and the next preparation offers a
  // review. Lost `before`, there is nothing to find and no review is offered, but the request
  // still isn't repeated. The last column says whether a review follows.
  test.each([
    [PAYMENT, 'before', false],
    [PAYMENT, 'after', true],
    [ATTEMPT, 'before', false],
    [ATTEMPT, 'after', true],
  ] as const)('%s, lost %s it took effect, is not sent again', async (route, lost, goesOn) => {
    sandbox.faults.once(route, { lost });
    const { client, review } = await reviewed();
    expect(review).toBeUndefined();
    const again = await client.preparePayment(quote);
    expect([again.order?.status, 'review' in again]).toEqual(['pending_payment', goesOn]);
    expect(sandbox.sent(route)).toHaveLength(1);
  });

  test.each(['cancel', 'refuse'] as const)('after a %s a new review pays the same attempt', async (word) => {
    // The cashier takes these decisions in turn: the first opening ends without payment, the
    // second pays.
    sandbox.world.cashier.next = [word, 'pay'];
    const { client, review } = await reviewed();
    expect(await client.confirmPayment(quote, review)).toMatchObject({
      order: { status: 'pending_payment' },
    });
    // Two reviews are made in a row, and the newer one voids the older, so only `next` can be
    // confirmed.
    const left = (await client.preparePayment(quote)).review!;
    const next = (await client.preparePayment(quote)).review!;
    await expect(client.confirmPayment(quote, left)).rejects.toThrow('付款确认已失效');
    expect(await client.confirmPayment(quote, next)).toMatchObject({ order: { status: 'paid' } });
    // Both confirmations use one attempt, and each asks the server once about the outcome: one
    // attempt, two queries.
    expect([sandbox.sent(ATTEMPT).length, sandbox.sent(QUERY).length]).toEqual([1, 2]);
  });

  test('made before the server has heard of it can be opened again, and is taken once', async () => {
    const { cashier } = sandbox.world;
    Object.assign(cashier, { next: ['pay', 'pay'], notifies: false });
    const { client, review } = await reviewed();
    // The third argument says whether the confirmation is still wanted. It turns false once WeChat
    // has opened, so the client leaves without a query and the order still reads as unpaid.
    const unheard = await client.confirmPayment(quote, review, () => cashier.openings.length === 0);
    expect([unheard.order?.status, sandbox.sent(QUERY)]).toEqual(['pending_payment', []]);
    const paid = await client.confirmPayment(quote, (await client.preparePayment(quote)).review!);
    // WeChat is opened twice, but the cashier takes the money once and refuses the second payment,
    // which gives 1 and 1.
    expect([paid.order?.status, cashier.payments, cashier.refusedPayments]).toEqual(['paid', 1, 1]);
  });

  test.each([1, 2])('does not open WeChat for a payee who changed before look %i', async (look) => {
    const { review } = await reviewed();
    let looks = 0;
    const client = open({
      request(path, options, session) {
        // Only order lookups are counted, since `&&` skips the increment for other paths. Renaming
        // the payee at look 1 or look 2 shows that a confirmation compares the payee with the
        // review at both.
        if (path.startsWith('/orders/mine') && ++looks === look) sale().order.payee.displayName = '别的商户';
        return unguardedRequest(path, options, session);
      },
    });
    await expect(client.confirmPayment(quote, review)).rejects.toThrow(NativePaymentReconfirmationRequired);
    expect(sandbox.world.cashier.openings).toEqual([]);
  });

  // Each change falls between review and confirmation, so what was checked for the review can't
  // stand in for a new check.
  test.each<[string, () => unknown]>([
    ['微信未安装', () => (sandbox.world.cashier.phone.installed = false)],
    ['此订单暂不支持微信付款', () => sandbox.world.payments.closedMerchants.add(quote.communityId!)],
    ['原支付尝试已变化', () => (sale().payment!.attemptStatus = 'closed')],
    [
      '原支付单、微信或应用绑定暂不支持付款',
      () => (sandbox.world.cashier.phone.binding.merchantId = '1234567'),
    ],
  ])('does not open WeChat after "%s"', async (sentence, change) => {
    const { client, review } = await reviewed();
    change();
    await expect(client.confirmPayment(quote, review)).rejects.toThrow(sentence);
    expect(sandbox.world.cashier.openings).toEqual([]);
  });

  test('does not open WeChat for a confirmation that is left during the last look', async () => {
    const { client, review } = await reviewed();
    const looks = () => sandbox.sent('GET /payment-orders/by-business/{id}').length;
    // A confirmation looks at the payment order twice. Adding 2 to the looks so far makes the
    // caller leave as soon as the second has been sent, the last moment before WeChat would open.
    const last = looks() + 2;
    await expect(client.confirmPayment(quote, review, () => looks() < last)).rejects.toThrow(
      '付款确认已失效',
    );
    // The abandoned confirmation has used up its review, so even a caller who stays can't use it
    // again.
    await expect(client.confirmPayment(quote, review)).rejects.toThrow('付款确认已失效');
    expect(sandbox.world.cashier.openings).toEqual([]);
  });

  test('keeps the key of a query until its reply fits, and the key of a close for good', async () => {
    const { client } = await reviewed();
    sandbox.faults.once(QUERY, { change: 'providerResult.amountMinor', to: 1 });
    await expect(client.queryPayment(quote)).rejects.toThrow('渠道查询结果与原订单不一致');
    await client.queryPayment(quote);
    await client.queryPayment(quote);
    const [first, second, third] = sandbox.sent(QUERY).map(({ key }) => key);
    // The first reply had a wrong amount, so the second query repeats its key. That reply fits and
    // retires the key, so the third query has a new one.
    expect([second === first, third === first]).toEqual([true, false]);

    sandbox.faults.once(CLOSE, { lost: 'before' });
    await expect(client.closePayment(quote)).rejects.toThrow();
    expect(await client.closePayment(quote)).toMatchObject({ payment: { status: 'closed' } });
    // The lost close and its repeat carry the same key, so the set holds one.
    expect(new Set(sandbox.sent(CLOSE).map(({ key }) => key)).size).toBe(1);
  });
});

describe('a community plan', () => {
  const plan: NativeCommerceQuote = {
    productType: 'community_plan',
    productId: uuid(),
    communityId: uuid(),
    expectedAmountMinor: 9900,
    collectionScene: 'platform_direct',
    providerMode: 'wechat_direct',
  };
  const oldKey = () => legacyNativeCommerceStorageKey(accountId, plan);
  const newKey = () => communityPlanStorageKey(accountId, plan);
  // Writes a record by hand with all three ids null, like one whose order was asked for but never
  // answered.
  function store(key: string, stored: NativeCommerceQuote) {
    const ids = { orderId: null, commercePaymentId: null, paymentOrderId: null };
    const journal = { version: 1, accountId, quote: stored, idempotencyKey: 'an-earlier-key', ...ids };
    return securePaymentStorage.write(key, JSON.stringify(journal));
  }

  test('is settled under its old key, and at its old price only', async () => {
    await store(oldKey(), plan);
    const sold = sandbox.world.payments.sell({
      subjectType: 'community_plan',
      subjectId: plan.productId,
      subjectTitle: '成长版',
      communityId: plan.communityId,
      buyerUserId: accountId,
      priceMinor: 9900,
      deliver() {},
    });
    const { order, commercePayment } = sold;
    const client = open({
      // Order lookups are answered with the sale made above, and everything else goes to the
      // sandbox.
      request: async (path, ...rest) =>
        path.startsWith('/orders/mine')
          ? { status: 'found', canCreateNewOrder: false, order, commercePayment }
          : unguardedRequest(path, ...rest),
    });
    expect(await client.begin(plan)).toMatchObject({ origin: 'original_request' });
    sandbox.world.cashier.pay(sandbox.world.payments.pay(sold).atCashier);
    expect(await client.recover(plan)).toMatchObject({ origin: 'already_purchased' });
    // The order's id was added to the record under the old key and nothing was written under the
    // new one: an old record is carried on in place.
    expect(await securePaymentStorage.read(oldKey())).toContain(order.id);
    expect(await securePaymentStorage.read(newKey())).toBeNull();
    // A price of 1 could be a quote but clashes with the stored request. A price of 0 can't be
    // one, so it gets a different refusal.
    await expect(client.begin({ ...plan, expectedAmountMinor: 1 })).rejects.toThrow(/^请先处理原请求/);
    await expect(client.begin({ ...plan, expectedAmountMinor: 0 })).rejects.toThrow('报价或收款信息已变化');
  });

  test("ignores another community's old record, and stops at two of its own", async () => {
    // Stored under this plan's own old key but with another community in its quote, so the key
    // alone doesn't tell whose record it is. The client has to compare the quote inside.
    await store(oldKey(), { ...plan, communityId: uuid() });
    expect(await open().recover(plan)).toMatchObject({ state: 'idle' });
    await store(oldKey(), plan);
    await store(newKey(), plan);
    await expect(open().recover(plan)).rejects.toThrow('存在冲突的原请求，请先处理原请求，不会重新下单');
  });
});

describe("a merchant's sale", () => {
  // The second row is the telling one: an amount of 1 can't be a new order at today's price, but
  // it may be an earlier order made at another. Currency, scale, subject, community and payee have
  // to fit in both cases.
  test.each([
    [{}, true, true],
    [{ money: { paidMinor: 1 } }, false, true],
    [{ currency: 'USD' }, false, false],
    [{ minorUnitScale: 1 }, false, false],
    [{ subjectId: uuid() }, false, false],
    [{ communityId: uuid() }, false, false],
    [{ payee: { type: 'official', displayName: '平台' } }, false, false],
  ])('with %j fits as a new order: %s, as an earlier one: %s', async (change, asNew, asEarlier) => {
    await open().begin(quote);
    const order = { ...sale().order, ...change };
    const sold = { product: quote, priceMinor: quote.expectedAmountMinor };
    expect(fitsMerchantSale('/commerce/app-orders', { order }, sold)).toBe(asNew);
    expect(fitsMerchantSale('/orders/mine/recovery?a', { order }, sold)).toBe(asEarlier);
    // Here the order is the whole reply, not a field of it. Giving `paidMinor` fixes the amount,
    // so this lookup is as strict as placing an order.
    expect(fitsMerchantSale('/orders/1', order, { ...sold, paidMinor: sold.priceMinor })).toBe(asNew);
  });

  test("needs the merchant's route, and a course that is virtual", async () => {
    const allowed = (await open().capability(quote))!;
    expect(isMerchantCapability(allowed)).toBe(true);
    expect(isMerchantCapability({ ...allowed, productType: 'course', virtualProduct: false })).toBe(false);
    sandbox.world.payments.closedMerchants.add(quote.communityId!);
    expect(isMerchantCapability(await open().capability(quote))).toBe(false);
  });
});
