/*
 * Starts a purchase by storing its record before the store is asked to charge. A record that is
 * already pending takes precedence: the request goes on through retryPending if it names the same
 * order and account, and is refused otherwise. A new record is persisted, then the caller's
 * onPrepared hook is awaited, and submitStorePurchase takes over.
 */
import type { PendingStorePurchase } from '../pendingPurchase';
import type { StorePurchaseRequest } from '../storePurchases';
import type { Buyer } from './buyer';
import { persistPendingPurchase } from './pendingWriters';
import { retryPending } from './retryPending';
import { submitStorePurchase } from './submitStorePurchase';

/** Every new record is Google Play's: no request is known that would confirm an order paid in the App Store. */
export async function startPurchase(buyer: Buyer, request: StorePurchaseRequest): Promise<void> {
  const earlier = await buyer.currentOrStored();
  if (earlier) {
    // Shown before the checks below, so that the blocking purchase is visible even when this call
    // throws.
    buyer.show({ pending: earlier });
    if (earlier.ownerUserId !== buyer.userId) throw new Error('其他账号有未完成购买，请先切换账号完成验单');
    if (earlier.recordId !== request.recordId) throw new Error('已有一笔未完成购买，请先完成或恢复该订单');
    await request.onPrepared?.();
    // The store may hold this order's payment already.
    return retryPending(buyer);
  }

  const record: PendingStorePurchase = {
    version: 3,
    ownerUserId: buyer.userId,
    kind: request.kind,
    recordId: request.recordId,
    productId: request.productId,
    productType: request.productType ?? 'in-app',
    platform: 'android',
    consumable: request.consumable,
    storeState: 'created',
    appleAccountToken: request.appleAccountToken,
    googleObfuscatedAccountId: request.googleObfuscatedAccountId,
    successMessage: request.successMessage,
    targetScreen: request.targetScreen,
    targetEntityId: request.targetEntityId,
    createdAt: new Date().toISOString(),
  };
  // If this write rejects, the store isn't asked, so no charge is requested without a stored order
  // to match it to.
  await persistPendingPurchase(buyer, record);
  await request.onPrepared?.();
  try {
    // The request is passed on for its validateProduct. Its onPrepared doesn't run a second time,
    // because the dispatch calls it for App Store plans and this record is Android's.
    await submitStorePurchase(buyer, record, undefined, request);
  } catch (error) {
    buyer.sayFailure(error, '应用商店购买失败');
    throw error;
  }
}
