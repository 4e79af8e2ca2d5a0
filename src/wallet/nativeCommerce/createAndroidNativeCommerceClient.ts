/*
 * Orders a product for WeChat money and gives the payment flow what it needs to collect it.
 * `begin` and `recover` both go through `withOrder`, which holds the product's lock and hands over
 * the stored journal, if there is one. Without a journal, `begin` checks the offer, stores a
 * journal with a fresh idempotency key and only then posts the order, so a lost reply still leaves
 * a key to look it up by. With a journal, nothing is posted and the original is looked up. Payment
 * steps run through `withJournal`, under the same lock.
 */
import type { WechatNativePort } from '../../core/finance/wechatPay';
import { isRequestKey, isUuidText } from '../../core/ids';
import { recordOf } from '../../core/json';
import { createScopedPaidPostRequest, type Send, uncached } from '../../core/request/scopedRequest';
import type { TextStorage } from '../../core/session/sessionStorage';
import { is } from '../../core/shape';
import {
  COMMERCE_STATUSES,
  createAndroidOriginalOrderRecovery,
  readAndroidOriginalBusinessOrder,
} from '../orders/originalOrderRecovery';
import { type OriginalLookupContext, queryText } from '../originalLookup';
import { readPaidPostOffer } from '../paidPosts/paidPostReplies';
import { createNativeOrderStore, type HeldOrder, originalOrderBinding } from './createNativeOrderStore';
import {
  allowsRoute,
  type NativeCommerceCapability,
  readNativeCommerceCapability,
} from './nativeCommerceCapability';
import { NativeCommerceError } from './nativeCommerceError';
import {
  type NativeCommerceProduct,
  nativeCommerceProduct,
  type NativeCommerceQuote,
  nativeCommerceQuote,
} from './nativeCommerceQuote';
import { idleResult, type NativeCommerceResult, orderResult } from './nativeCommerceResult';
import { sameLockedNativeCommerceQuote } from './nativeOrderJournal';
import { createNativePaymentFlow, type NativePaymentPorts } from './payment/createNativePaymentFlow';
import { nativePaymentKey } from './payment/nativePaymentState';

export interface NativeCommerceContext extends OriginalLookupContext {
  storage: TextStorage;
  /**
   * Must give a value that `isRequestKey` accepts and that doesn't contain the token, or ordering
   * stops before a journal is stored.
   */
  newKey: () => string;
  canCreateOrders: () => boolean;
  /**
   * Left out, it counts as no, because `canPay` compares the answer with `true`.
   */
  canPay?: () => boolean;
  /** Only paying needs it. */
  native?: Pick<WechatNativePort, 'inspect' | 'open'> | null;
}

export type NativeCommerceClient = ReturnType<typeof createAndroidNativeCommerceClient>;

const READ = { method: 'GET', retryCount: 0, ...uncached } as const;

/**
 * `order` stays unknown here because `readAndroidOriginalBusinessOrder` checks it against the
 * journal afterwards. A reply that doesn't fit makes `sendOrder` throw, which `begin` answers with
 * a lookup.
 */
const appOrderReply = is.record({
  order: is.unknown,
  paymentProduct: is.equal('app'),
  commercePayment: is.record({
    id: isUuidText,
    channel: is.equal('wechat'),
    status: is.oneOf(COMMERCE_STATUSES),
  }),
});

function readQuote(value: unknown): NativeCommerceQuote {
  try {
    return nativeCommerceQuote(value);
  } catch (failure) {
    // Other products keep the message that `nativeCommerceQuote` chose; a plan's failure points
    // the member to the original request instead.
    if (recordOf(value).productType !== 'community_plan') throw failure;
    throw new NativeCommerceError('报价或收款信息已变化，请先处理原请求，不会按新报价下单');
  }
}

/** Buys content with WeChat money. An account orders a product once on this phone; after that it only asks. */
export function createAndroidNativeCommerceClient(context: NativeCommerceContext) {
  const { accountId, token, storage, isCurrent } = context;
  const scoped = createScopedPaidPostRequest(context);
  const request: Send = (path, options = {}) => scoped(path, options, token);
  const recovery = createAndroidOriginalOrderRecovery(context);
  const { withOrder } = createNativeOrderStore({ accountId, token, storage, recovery, check });

  // A context without `isContractAvailable` counts as closed, since the optional call then gives
  // undefined.
  const isAvailable = () => context.distribution === 'domestic' && context.isContractAvailable?.() === true;
  const canCreate = () =>
    isAvailable() && isCurrent() && Boolean(token) && context.canCreateOrders() === true;
  const canPay = () => canCreate() && context.canPay?.() === true;

  // The token is fixed when the client is made, so a client without one fails here every time,
  // while `isCurrent` is asked anew on each call. The store uses this too, before taking a lock
  // and on both sides of a lookup.
  function check(): void {
    if (!token || !isCurrent()) throw new NativeCommerceError('账号或页面已变化，原订单记录仍会保留');
  }

  // `check` goes first so that a changed account gets its own message; `canCreate` would be false
  // then as well, and would blame closed ordering.
  function checkCreation(): void {
    check();
    if (!canCreate()) throw new NativeCommerceError('当前尚未开放微信下单，可先查看已有订单');
  }

  // The key is stored on the phone and sent in request bodies, so one that contains the session
  // token is refused.
  function newKey(): string {
    const key = context.newKey();
    if (!isRequestKey(key) || key.includes(token)) throw new NativeCommerceError();
    return key;
  }

  /** Null where WeChat payments aren't open at all. */
  async function capability(
    asked: NativeCommerceProduct,
    signal?: AbortSignal,
  ): Promise<NativeCommerceCapability | null> {
    check();
    const product = nativeCommerceProduct(asked);
    if (!isAvailable()) return null;
    // `product` is a reduced copy, so a whole quote passed by `checkStillOffered` puts no price or
    // acceptance into the query.
    const query = queryText({ platform: 'wechat', clientPlatform: 'android', ...product });
    const reply = await request(`/commerce/app-capabilities${query}`, { ...READ, signal });
    // The account may have changed during the request. If WeChat payments closed meanwhile this
    // throws, whereas being closed beforehand gives null.
    check();
    if (!isAvailable()) throw new NativeCommerceError();
    return readNativeCommerceCapability(reply, product);
  }

  async function checkStillOffered(quote: NativeCommerceQuote): Promise<void> {
    // A null capability fails here too, because `allowsRoute` answers false for it.
    if (!allowsRoute(await capability(quote), quote)) {
      throw new NativeCommerceError('当前收款条件已变化，请重新查看');
    }
    if (quote.productType !== 'paid_post') return;
    // Only paid posts have an offer to compare. With 990 in the quote and 1290 in the offer,
    // ordering stops here, before any journal exists; a post that is already unlocked stops it
    // even at the same price.
    const offer = readPaidPostOffer(await request(`/posts/${quote.productId}`, READ));
    if (
      offer?.postId !== quote.productId ||
      offer.communityId !== quote.communityId ||
      offer.offerId !== quote.expectedOfferId ||
      offer.priceMinor !== quote.expectedAmountMinor ||
      offer.unlocked
    ) {
      throw new NativeCommerceError('内容报价或阅读资格已变化，请重新查看');
    }
  }

  async function sendOrder({ journal, write }: HeldOrder): Promise<NativeCommerceResult> {
    const { quote, idempotencyKey } = journal;
    // All values come from the stored journal, so the post carries the very key that a later
    // lookup uses. `JSON.stringify` leaves out undefined fields, so a course is sent without
    // `expectedOfferId`.
    const body = JSON.stringify({
      subjectType: quote.productType,
      subjectId: quote.productId,
      communityId: quote.communityId,
      clientPlatform: 'android',
      preferredChannel: 'wechat',
      idempotencyKey,
      expectedAmountMinor: quote.expectedAmountMinor,
      expectedOfferId: quote.expectedOfferId,
      creationCodeNonRefundableAccepted: quote.creationCodeNonRefundableAccepted,
      communityAgreementAccepted: quote.communityAgreementAccepted,
    });
    const sent = await request('/commerce/app-orders', { method: 'POST', retryCount: 0, body });
    const reply = appOrderReply.require(sent, () => new NativeCommerceError());
    const order = readAndroidOriginalBusinessOrder(reply.order, accountId, originalOrderBinding(journal));
    // Should this write fail, the journal still holds the key, and the catch in `begin` looks the
    // order up with it.
    await write({ orderId: order.id, commercePaymentId: reply.commercePayment.id });
    return orderResult(quote, order, null, 'new_request');
  }

  /** A failed request proves nothing: only the server's lookup says whether there is an order. */
  async function settleUnknown(held: HeldOrder): Promise<NativeCommerceResult> {
    try {
      return await held.restore();
    } catch {
      // A changed account throws out of here. Any other failure of the lookup is answered as
      // pending, and the journal stays stored.
      check();
      return orderResult(held.journal.quote, null);
    }
  }

  /** Orders the product, or answers the order that this phone asked for before, whatever its price was. */
  async function begin(given: NativeCommerceQuote): Promise<NativeCommerceResult> {
    const quote = readQuote(given);
    return withOrder(quote, async (earlier, create) => {
      if (earlier) {
        // Only plans have their quotes compared. A course ordered at 1990 and asked for again at
        // 2490 gets its 1990 order restored.
        const isPlan = quote.productType === 'community_plan';
        if (isPlan && !sameLockedNativeCommerceQuote(earlier.journal.quote, quote)) {
          throw new NativeCommerceError('请先处理原请求，不会按新报价下单');
        }
        return earlier.restore();
      }
      checkCreation();
      await checkStillOffered(quote);
      // The offer check waits for the network, during which the account may change or ordering may
      // close, so both are asked again before anything is stored.
      checkCreation();
      const ids = { orderId: null, commercePaymentId: null, paymentOrderId: null };
      const held = await create({ version: 1, accountId, quote, idempotencyKey: newKey(), ...ids });
      checkCreation();
      return sendOrder(held).catch(() => settleUnknown(held));
    });
  }

  const withJournal: NativePaymentPorts['withJournal'] = (product, step) =>
    withOrder(product, async (held) => {
      if (!held) throw new NativeCommerceError('请先确认订单，再准备付款');
      const { checkout, paymentOrderId, quote } = held.journal;
      const review = checkout?.review;
      // A stored review is bound to one payment order and one amount. For a quote of 1990, a
      // review of 2490 stops the step before it runs.
      if (
        review &&
        (review.paymentOrderId !== paymentOrderId || review.amountMinor !== quote.expectedAmountMinor)
      ) {
        throw new NativeCommerceError('本机付款记录与原订单不一致');
      }
      return step(held);
    });

  // The payment flow is spread first, so a member listed below it wins over one of the same name.
  return {
    ...createNativePaymentFlow({
      withJournal,
      request,
      capability,
      check,
      newKey: () => nativePaymentKey(newKey()),
      canPay,
      native: context.native,
    }),
    capability,
    canCreate,
    canPay,
    /** Finds out where the product's order stands, and creates nothing. */
    recover: (product: NativeCommerceProduct): Promise<NativeCommerceResult> =>
      withOrder(product, async (held) => (held ? held.restore() : idleResult())),
    begin,
  };
}
