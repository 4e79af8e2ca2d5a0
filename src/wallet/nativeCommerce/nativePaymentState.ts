import { isWithdrawalKey, paidPostUuid } from '../../core/ids';
import { hasExactKeys, isSafeInteger, isSameJsonText, type JsonRecord } from '../../core/json';
import { isDisplayText } from '../../core/text';
import { NativeCommerceError } from './nativeCommerceError';
import { nativeRecord } from './nativeCommerceQuote';

// Field order matters in all of these: reviews are compared as JSON text.

/** Who gets the money, as the member is told. */
export interface NativePaymentPayee {
  type: 'official' | 'merchant';
  displayName: string;
}

/** The merchants at WeChat that collect a payment. */
export interface NativeCollection {
  sellerMerchantId: string;
  serviceProviderMerchantId: string | null;
  capabilityVersion: string;
}

/** What the member confirms before WeChat opens. */
export interface NativePaymentReview {
  reviewId: string;
  paymentOrderId: string;
  attemptId: string;
  amountMinor: number;
  collection: NativeCollection;
  /** Missing in reviews of older versions of the app, which can't be confirmed any more. */
  payee?: NativePaymentPayee;
}

/** How far the payment of an order has come on this phone. */
export interface NativeCheckoutState {
  paymentKey: string;
  attemptKey: string;
  /** Kept while the outcome of a query is unknown. */
  queryKey: string | null;
  closeKey: string;
  /** Set before the request is sent: a payment order, or an attempt, is never asked for twice. */
  paymentCreateStarted: boolean;
  attemptCreateStarted: boolean;
  attemptId: string | null;
  collection: NativeCollection | null;
  review: NativePaymentReview | null;
  /** The review has opened WeChat, or was about to. */
  reviewConsumed: boolean;
}

export function readNativePaymentPayee(value: unknown): NativePaymentPayee {
  const payee = nativeRecord(value);
  const { type, displayName } = payee;
  if (
    !hasExactKeys(payee, ['type', 'displayName']) ||
    (type !== 'official' && type !== 'merchant') ||
    typeof displayName !== 'string' ||
    !displayName ||
    displayName !== displayName.trim() ||
    !isDisplayText(displayName, 120)
  ) {
    throw new NativeCommerceError();
  }
  return { type, displayName };
}

export function sameNativePaymentPayee(a: unknown, b: unknown): boolean {
  return isSameJsonText(readNativePaymentPayee(a), readNativePaymentPayee(b));
}

const isMerchantId = (value: unknown): value is string =>
  typeof value === 'string' && /^\d{6,15}$/.test(value);

export function readNativeCollection(value: unknown): NativeCollection {
  const { sellerMerchantId, serviceProviderMerchantId, capabilityVersion } = Object(value) as JsonRecord;
  if (
    !isMerchantId(sellerMerchantId) ||
    !(serviceProviderMerchantId === null || isMerchantId(serviceProviderMerchantId)) ||
    typeof capabilityVersion !== 'string' ||
    !/^[ -~\u0080-\uffff]{1,128}$/.test(capabilityVersion)
  ) {
    throw new NativeCommerceError('收款信息暂时无法确认，请查看原订单');
  }
  return { sellerMerchantId, serviceProviderMerchantId, capabilityVersion };
}

export function sameNativeCollection(a: NativeCollection, b: NativeCollection): boolean {
  return (
    a.sellerMerchantId === b.sellerMerchantId &&
    a.serviceProviderMerchantId === b.serviceProviderMerchantId &&
    a.capabilityVersion === b.capabilityVersion
  );
}

/** The idempotency key of one step of a payment. */
export function nativePaymentKey(key: unknown): string {
  if (!isWithdrawalKey(key)) throw new NativeCommerceError();
  return key;
}

const REVIEW_FIELDS = ['reviewId', 'paymentOrderId', 'attemptId', 'amountMinor', 'collection'];

function readReview(value: unknown): NativePaymentReview {
  const review = nativeRecord(value);
  const { reviewId, paymentOrderId, attemptId, amountMinor, collection, payee } = review;
  const hasPayee = Object.hasOwn(review, 'payee');
  if (
    !hasExactKeys(review, hasPayee ? [...REVIEW_FIELDS, 'payee'] : REVIEW_FIELDS) ||
    !isSafeInteger(amountMinor, 1)
  ) {
    throw new NativeCommerceError();
  }
  return {
    reviewId: nativePaymentKey(reviewId),
    paymentOrderId: paidPostUuid(paymentOrderId),
    attemptId: paidPostUuid(attemptId),
    amountMinor,
    collection: readNativeCollection(collection),
    ...(hasPayee && { payee: readNativePaymentPayee(payee) }),
  };
}

const CHECKOUT_FIELDS = [
  'paymentKey',
  'attemptKey',
  'queryKey',
  'closeKey',
  'paymentCreateStarted',
  'attemptCreateStarted',
  'attemptId',
  'collection',
  'review',
  'reviewConsumed',
];

/** A stored checkout; it has to fit together as well as be well formed. */
export function readNativePaymentState(value: unknown): NativeCheckoutState {
  const state = nativeRecord(value);
  const { paymentCreateStarted, attemptCreateStarted, reviewConsumed, attemptId, queryKey } = state;
  if (
    !hasExactKeys(state, CHECKOUT_FIELDS) ||
    typeof paymentCreateStarted !== 'boolean' ||
    typeof attemptCreateStarted !== 'boolean' ||
    typeof reviewConsumed !== 'boolean'
  ) {
    throw new NativeCommerceError();
  }
  const collection = state.collection === null ? null : readNativeCollection(state.collection);
  const review = state.review === null ? null : readReview(state.review);
  const reviewFits =
    collection &&
    review &&
    sameNativeCollection(collection, review.collection) &&
    review.attemptId === attemptId;
  if (
    (review ? !reviewFits : reviewConsumed) ||
    (attemptId !== null && !(attemptCreateStarted && collection))
  ) {
    throw new NativeCommerceError();
  }
  return {
    paymentKey: nativePaymentKey(state.paymentKey),
    attemptKey: nativePaymentKey(state.attemptKey),
    queryKey: queryKey === null ? null : nativePaymentKey(queryKey),
    closeKey: nativePaymentKey(state.closeKey),
    paymentCreateStarted,
    attemptCreateStarted,
    attemptId: attemptId === null ? null : paidPostUuid(attemptId),
    collection,
    review,
    reviewConsumed,
  };
}
