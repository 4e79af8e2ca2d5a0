import { isWithdrawalKey, paidPostUuid } from '../../../core/ids';
import { isSameJsonText } from '../../../core/json';
import { type Checked, is } from '../../../core/shape';
import { isDisplayText } from '../../../core/text';
import { NativeCommerceError } from '../nativeCommerceError';

// Field order matters in all of these: reviews are compared as JSON text.

const unsound = () => new NativeCommerceError();

/** Takes these fields and no others, and puts them into this order. */
const exactReader =
  <F extends Parameters<typeof is.record>[0]>(fields: F) =>
  (value: unknown) =>
    is.record(fields).require(is.exact(fields).read(value), unsound);

export const readNativePaymentPayee = exactReader({
  type: is.oneOf(['official', 'merchant']),
  displayName: is.filled(120).where((name) => name === name.trim() && isDisplayText(name, 120)),
});

/** Who gets the money, as the member is told. */
export type NativePaymentPayee = ReturnType<typeof readNativePaymentPayee>;

export const sameNativePaymentPayee = (a: unknown, b: unknown): boolean =>
  isSameJsonText(readNativePaymentPayee(a), readNativePaymentPayee(b));

const merchantId = is.matching(/^\d{6,15}$/);
const collection = is.record({
  sellerMerchantId: merchantId,
  serviceProviderMerchantId: is.nullable(merchantId),
  capabilityVersion: is.matching(/^[ -~\u0080-\uffff]{1,128}$/),
});

/** The merchants at WeChat that collect a payment. */
export type NativeCollection = Checked<typeof collection>;

export const readNativeCollection = (value: unknown): NativeCollection =>
  collection.require(value, () => new NativeCommerceError('收款信息暂时无法确认，请查看原订单'));

export const sameNativeCollection = (a: NativeCollection, b: NativeCollection): boolean =>
  a.sellerMerchantId === b.sellerMerchantId &&
  a.serviceProviderMerchantId === b.serviceProviderMerchantId &&
  a.capabilityVersion === b.capabilityVersion;

/** The idempotency key of one step of a payment. */
export function nativePaymentKey(key: unknown): string {
  if (!isWithdrawalKey(key)) throw unsound();
  return key;
}

const id = is.readBy(paidPostUuid);

const readReview = exactReader({
  reviewId: isWithdrawalKey,
  paymentOrderId: id,
  attemptId: id,
  amountMinor: is.integer(1),
  collection: is.readBy(readNativeCollection),
  /** Missing in reviews of older versions of the app, which can't be confirmed any more. */
  payee: is.optional(is.readBy(readNativePaymentPayee)),
});

/** What the member confirms before WeChat opens. */
export type NativePaymentReview = ReturnType<typeof readReview>;

const readCheckout = exactReader({
  paymentKey: isWithdrawalKey,
  attemptKey: isWithdrawalKey,
  /** Kept while the outcome of a query is unknown. */
  queryKey: is.nullable(isWithdrawalKey),
  closeKey: isWithdrawalKey,
  /** Set before the request is sent: a payment order, or an attempt, is never asked for twice. */
  paymentCreateStarted: is.boolean,
  attemptCreateStarted: is.boolean,
  attemptId: is.nullable(id),
  collection: is.nullable(is.readBy(readNativeCollection)),
  review: is.nullable(is.readBy(readReview)),
  /** The review has opened WeChat, or was about to. */
  reviewConsumed: is.boolean,
});

/** How far the payment of an order has come on this phone. */
export type NativeCheckoutState = ReturnType<typeof readCheckout>;

/** A stored checkout; it has to fit together as well as be well formed. */
export function readNativePaymentState(value: unknown): NativeCheckoutState {
  const state = readCheckout(value);
  const { attemptId, collection: collector, review } = state;
  const reviewFits = review
    ? collector && sameNativeCollection(collector, review.collection) && review.attemptId === attemptId
    : !state.reviewConsumed;
  if (!reviewFits || (attemptId !== null && !(state.attemptCreateStarted && collector))) throw unsound();
  return state;
}
