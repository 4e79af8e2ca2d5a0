import { isRequestKey, paidPostUuid } from '../../core/ids';
import { hasExactKeys, isSameJsonText, parseJsonRecord } from '../../core/json';
import type { TextStorage } from '../../core/session/sessionStorage';
import { NativeCommerceError } from './nativeCommerceError';
import {
  type NativeCommerceProduct,
  nativeCommerceProduct,
  type NativeCommerceQuote,
  nativeCommerceQuote,
  nativeRecord,
} from './nativeCommerceQuote';
import { type NativeCheckoutState, readNativePaymentState } from './payment/nativePaymentState';

/**
 * The one WeChat order of an account for a product. It's written before the order is asked for and never
 * removed: every later purchase of the product is settled against it.
 */
export interface NativeOrderJournal {
  version: 1;
  accountId: string;
  /** The quote as it was when the member chose to buy. */
  quote: NativeCommerceQuote;
  /** The key with which the order was asked for; the server finds the original by it. */
  idempotencyKey: string;
  orderId: string | null;
  commercePaymentId: string | null;
  paymentOrderId: string | null;
  checkout?: NativeCheckoutState;
}

/** The key of every product but community plans. Older versions of the app kept a plan's order there too. */
export function legacyNativeCommerceStorageKey(accountId: string, product: NativeCommerceProduct): string {
  return `ztv_native_order_v1_${paidPostUuid(accountId)}_${nativeCommerceProduct(product).productId}`;
}

export function communityPlanStorageKey(accountId: string, product: NativeCommerceProduct): string {
  const account = paidPostUuid(accountId);
  const { productType, communityId, productId } = nativeCommerceProduct(product);
  if (productType !== 'community_plan') throw new NativeCommerceError();
  return `ztv_native_order_v2_${account}_${productType}_${communityId}_${productId}`;
}

export function nativeCommerceStorageKey(accountId: string, product: NativeCommerceProduct): string {
  const isPlan = product.productType === 'community_plan';
  return (isPlan ? communityPlanStorageKey : legacyNativeCommerceStorageKey)(accountId, product);
}

export function sameNativeCommerceProduct(a: unknown, b: unknown): boolean {
  return isSameJsonText(nativeCommerceProduct(a), nativeCommerceProduct(b));
}

export function sameLockedNativeCommerceQuote(a: unknown, b: unknown): boolean {
  return isSameJsonText(nativeCommerceQuote(a), nativeCommerceQuote(b));
}

const FIELDS = [
  'version',
  'accountId',
  'quote',
  'idempotencyKey',
  'orderId',
  'commercePaymentId',
  'paymentOrderId',
];

const idOrNull = (value: unknown) => (value === null ? null : paidPostUuid(value));

function readJournal(text: string, accountId: string): NativeOrderJournal {
  const { checkout, ...record } = nativeRecord(parseJsonRecord(text));
  const { idempotencyKey } = record;
  const orderId = idOrNull(record.orderId);
  const commercePaymentId = idOrNull(record.commercePaymentId);
  const paymentOrderId = idOrNull(record.paymentOrderId);
  if (
    !hasExactKeys(record, FIELDS) ||
    record.version !== 1 ||
    record.accountId !== accountId ||
    !isRequestKey(idempotencyKey) ||
    (!orderId && (commercePaymentId || paymentOrderId))
  ) {
    throw new NativeCommerceError();
  }
  return {
    version: 1,
    accountId,
    quote: nativeCommerceQuote(record.quote),
    idempotencyKey,
    orderId,
    commercePaymentId,
    paymentOrderId,
    ...(checkout !== undefined && { checkout: readNativePaymentState(checkout) }),
  };
}

function holdsToken({ idempotencyKey, checkout }: NativeOrderJournal, token: string): boolean {
  const { paymentKey, attemptKey, closeKey, queryKey, review } = checkout ?? {};
  const keys = [idempotencyKey, paymentKey, attemptKey, closeKey, queryKey, review?.reviewId];
  return keys.some((key) => key?.includes(token));
}

/**
 * What can't be read stays as it is, and blocks: it may be the trace of a payment. Not `strict`, the order may
 * also be for another product that shares the id, as under the old keys of community plans.
 */
export function readNativeOrderJournal(
  text: string | null,
  accountId: string,
  token: string,
  product: NativeCommerceProduct,
  strict = true,
): NativeOrderJournal | null {
  if (text === null) return null;
  try {
    const journal = readJournal(text, accountId);
    const fits = strict
      ? sameNativeCommerceProduct(journal.quote, product)
      : journal.quote.productId === product.productId;
    if (fits && !holdsToken(journal, token)) return journal;
  } catch {
    // Every fault of the record is the same one to the member.
  }
  throw new NativeCommerceError('本机原订单记录暂时无法读取，请保留记录，不要重复下单');
}

export interface NativeJournalContext {
  accountId: string;
  token: string;
  storage: Pick<TextStorage, 'read'>;
  isCurrent: () => boolean;
}

/** Reads without the lock, for screens that only want to know whether there is an order. */
export async function peekNativeCommerceJournal(
  { accountId, token, storage, isCurrent }: NativeJournalContext,
  product: NativeCommerceProduct,
): Promise<NativeOrderJournal | null> {
  const key = nativeCommerceStorageKey(accountId, product);
  const check = () => {
    if (!token || !isCurrent()) throw new NativeCommerceError('账号或页面已变化，原订单记录仍会保留');
  };
  check();
  const text = await storage.read(key);
  check();
  return readNativeOrderJournal(text, accountId, token, product);
}
