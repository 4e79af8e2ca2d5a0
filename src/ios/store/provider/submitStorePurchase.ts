/*
 * Takes a stored purchase record through the store's payment request. submitStorePurchase admits
 * one dispatch per record at a time and turns a failure with App Store diamonds into a record
 * state and a message. The dispatch itself keeps a fixed order: find the product, get the member's
 * consent where it is asked for, mark an iOS record as submitted, then call the store. The session
 * is checked again after the waits, so that a change of account stops the sequence before the
 * charge.
 */
import { fault } from '../../../core/ensure';
import { isConfirmed } from '../../../core/isConfirmed';
import { recordOf } from '../../../core/json';
import type { PendingStorePurchase } from '../pendingPurchase';
import {
  type AnnualStoreAttempt,
  isAppStoreDiamond,
  resolveIOSDiamondPurchaseError,
} from '../purchaseChecks';
import type { StorePurchaseRequest } from '../storePurchases';
import type { Check } from '../storeValues';
import type { Buyer } from './buyer';
import { persistPendingPurchase, persistProductionPending, swapAnnualAttemptRecord } from './pendingWriters';

type DispatchOptions = Pick<StorePurchaseRequest, 'validateProduct' | 'onPrepared'>;

export const CANCELLED = '已取消本次购买，未发放任何权益';

export const planUnavailable = fault('COMMUNITY_PLAN_PURCHASE_UNAVAILABLE');
export const planCancelled = fault('COMMUNITY_PLAN_PURCHASE_CANCELLED');

export const isAppStorePlan = ({ platform, kind, targetScreen }: PendingStorePurchase) =>
  platform === 'ios' && kind === 'commerce' && targetScreen === 'resources';

/**
 * A code that isn't a string counts as absent. submitStorePurchase relies on that to recognise
 * failures that happened before the request.
 */
export function purchaseErrorCode(error: unknown): string | undefined {
  const { code } = recordOf(error);
  return typeof code === 'string' ? code : undefined;
}

const confirmStorePrice = (store: string, name: string, price: string) =>
  isConfirmed(
    `确认 ${store} 购买`,
    `${name}\n${store} 本地化价格：${price}\n付款完成后仍须由Zentrova服务器验签，验签成功才会发放权益。`,
    { text: '继续购买' },
  );

async function dispatchStorePurchase(
  buyer: Buyer,
  record: PendingStorePurchase,
  check?: Check,
  { validateProduct, onPrepared }: DispatchOptions = {},
): Promise<boolean> {
  const { productId, productType: type, annualAttempt } = record;
  const storeName = record.platform === 'ios' ? 'App Store' : 'Google Play';
  const assertSession = buyer.capture();
  // Joins the caller's optional check with the session's own; whichever throws stops the dispatch.
  const assert = () => {
    check?.();
    assertSession();
  };

  // The phase repeats the store state except for a refusal: 'cancelled' becomes
  // 'app_cancelled_before_dispatch', since the member declined before the store was asked. An
  // annual attempt can't be moved without the caller's check.
  function moveAttempt(attempt: AnnualStoreAttempt, storeState: 'cancelled' | 'submitted') {
    if (!check) throw planUnavailable();
    const phase = storeState === 'cancelled' ? 'app_cancelled_before_dispatch' : storeState;
    return swapAnnualAttemptRecord(
      buyer,
      { ...record, storeState, annualAttempt: { ...attempt, phase } },
      record,
      check,
    );
  }

  assert();
  if (!buyer.state.getSnapshot().connected) throw new Error('应用商店当前未连接，请稍后重试');
  const product = (await buyer.store.products([productId], type)).find(({ id }) => id === productId);
  assert();
  if (!product) throw new Error('应用商店尚未上架该商品，请稍后重试');
  validateProduct?.(product);

  if (!isAppStoreDiamond(record)) {
    const agreed = await confirmStorePrice(
      storeName,
      product.displayName || product.title,
      product.displayPrice,
    );
    assert();
    // An earlier payment came in while the member read the price. Neither answer counts any more.
    if (buyer.state.paid.has(record.recordId)) return true;
    if (!agreed) {
      // An annual attempt keeps its record, marked as cancelled, while another kind of record is
      // cleared.
      await (annualAttempt ? moveAttempt(annualAttempt, 'cancelled') : persistPendingPurchase(buyer, null));
      buyer.say(CANCELLED);
      return false;
    }
  }
  if (isAppStorePlan(record)) await onPrepared?.();
  assert();

  if (record.platform === 'ios') {
    if (!record.appleAccountToken) throw new Error('Apple IAP 订单绑定参数缺失');
    // Stored before the request goes out. If the app stops while the payment window is open, the
    // record no longer says 'created', which retryPending would take as unpaid.
    const submitted = { ...record, storeState: 'submitted' } as const;
    if (annualAttempt) await moveAttempt(annualAttempt, 'submitted');
    else if (record.productionOriginal) await persistProductionPending(buyer, submitted, check);
    else await persistPendingPurchase(buyer, submitted);
    assert();
    // Repeated because the consent, the hook and the write above all took time, and what the
    // caller checks against may have changed meanwhile.
    validateProduct?.(product);
    // Through finally the caller's check runs after success and failure alike, and an error it
    // throws replaces the store's own.
    await buyer.store.request({ productId, type, appAccountToken: record.appleAccountToken }).finally(check);
  } else {
    if (!record.googleObfuscatedAccountId) throw new Error('Google Play 账号绑定参数缺失');
    await buyer.store.request({ productId, type, obfuscatedAccountId: record.googleObfuscatedAccountId });
    check?.();
  }
  // The store may have answered already, and the banner then tells how it ended.
  if (buyer.current()) buyer.say(`请在 ${storeName} 系统窗口完成付款`);
  return true;
}

/** Asks the store to charge for a stored record. False when the member declined the price. */
export async function submitStorePurchase(
  buyer: Buyer,
  record: PendingStorePurchase,
  check?: Check,
  options?: DispatchOptions,
): Promise<boolean> {
  const { dispatching } = buyer.state;
  // A second call for the same record while the first is still running counts as dispatched, so a
  // double tap leads to one request. The id is released in the finally block below.
  if (dispatching.has(record.recordId)) return true;
  dispatching.add(record.recordId);
  try {
    return await dispatchStorePurchase(buyer, record, check, options);
  } catch (error) {
    // Other records stay as the dispatch left them, and wording the failure is up to the caller.
    if (!isAppStoreDiamond(record)) throw error;
    check?.();
    const code = purchaseErrorCode(error);
    const { storeState, message, kind } = resolveIOSDiamondPurchaseError(code);
    const current = buyer.current();
    // No code and a current state of 'created' mean that the dispatch failed before the record was
    // marked, for instance because the product isn't listed. The state then stays 'created' and a
    // retry may ask the store again. An error without a code after the mark gives 'unknown'
    // instead.
    const neverLeft = !code && current?.recordId === record.recordId && current.storeState === 'created';
    // A failed write is swallowed here, so that the purchase error below still reaches the caller.
    await persistPendingPurchase(buyer, { ...record, storeState: neverLeft ? 'created' : storeState }).catch(
      () => {},
    );
    check?.();
    buyer.say(message, kind);
    throw error;
  } finally {
    dispatching.delete(record.recordId);
  }
}
