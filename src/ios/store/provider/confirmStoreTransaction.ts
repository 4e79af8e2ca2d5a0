/*
 * Confirms Google Play payments with the server and finishes them in the store. A confirmation
 * claims the in-flight slot, matches the transaction with the pending record, posts it, stores the
 * record as confirmed, finishes the transaction and removes the record last. A failure on the way
 * therefore leaves a record to try again with. The match that answers yes or no also covers iOS
 * records, while the one that gives a reason accepts Android only.
 */
import type { StoreTransaction } from '../../../platform/ports';
import type { PendingStorePurchase } from '../pendingPurchase';
import { matchesIOSAccountToken } from '../purchaseChecks';
import type { Check } from '../storeValues';
import { type Buyer, DIAMOND_PURCHASES } from './buyer';
import { persistPendingPurchase } from './pendingWriters';

const UNCONFIRMED = '购买结果还没确认，请查询原订单，先不要重复付款';

export function paysFor(record: PendingStorePurchase, transaction: StoreTransaction): boolean {
  const { productId, purchaseToken, appAccountToken, obfuscatedAccountIdAndroid } = transaction;
  if (productId !== record.productId || !purchaseToken) return false;
  // The ids must be equal here, so a transaction without one doesn't pay for a record that has
  // one. mismatchOf lets such a transaction through.
  if (record.platform === 'android') return obfuscatedAccountIdAndroid === record.googleObfuscatedAccountId;
  if (record.kind === 'diamond') return matchesIOSAccountToken(appAccountToken, record.appleAccountToken);
  // The token must be present, or two missing tokens would count as equal.
  return !!appAccountToken && appAccountToken === record.appleAccountToken;
}

/**
 * Null means that the transaction may be confirmed. Any text becomes the message of the error that
 * stops it.
 */
function mismatchOf(record: PendingStorePurchase, transaction: StoreTransaction, userId: string) {
  const payer = transaction.obfuscatedAccountIdAndroid;
  if (record.ownerUserId !== userId) return '检测到其他账号的未完成购买，请切换回原账号完成验单';
  if (record.platform !== 'android') return '平台订单与当前设备不匹配';
  if (record.productId !== transaction.productId) return '应用商店商品与平台订单不匹配';
  if (payer && payer !== record.googleObfuscatedAccountId) return 'Google Play 交易不属于当前平台账号';
  // A record without an annual attempt counts as submitted and passes, while an attempt still in
  // 'preparing' is refused.
  const { phase = 'submitted' } = record.annualAttempt ?? {};
  return phase === 'submitted' ? null : 'COMMUNITY_PLAN_ORIGINAL_TRANSACTION_UNVERIFIED';
}

export async function completePurchase(buyer: Buyer, record: PendingStorePurchase): Promise<void> {
  // The removal comes first, so success isn't shown if it fails.
  await persistPendingPurchase(buyer, null);
  buyer.show({ lastCompleted: record, message: record.successMessage, tone: 'success' });
}

/** Has the server confirm a transaction of Google Play, and only then finishes it. A failure goes to the banner. */
export async function confirmStoreTransaction(
  buyer: Buyer,
  transaction: StoreTransaction,
  check?: Check,
): Promise<boolean> {
  const { state } = buyer;
  const { purchaseToken } = transaction;
  if (state.inFlight()?.isRecovery || !purchaseToken) return false;
  if (state.isCompleted(purchaseToken)) return true;
  // The same token is already being confirmed, so a second report of it mustn't post again.
  if (state.inFlight()?.value === purchaseToken) return false;

  return state.whileInFlight({ value: purchaseToken, isRecovery: false }, async () => {
    try {
      const record = await buyer.currentOrStored();
      if (!record) throw new Error('未找到对应的平台订单，请在订单详情联系平台核验');
      const mismatch = mismatchOf(record, transaction, buyer.userId);
      if (mismatch) throw new Error(mismatch);
      // Noted before the server is asked, so it holds even if the confirmation fails.
      state.paid.add(record.recordId);
      buyer.show({ pending: record });

      const { kind, recordId } = record;
      await (kind === 'diamond'
        ? buyer.post(`${DIAMOND_PURCHASES}/confirm-google-play`, { purchaseId: recordId, purchaseToken })
        : buyer.post('/payments/google-play/confirm', { orderId: recordId, purchaseToken }));
      // A throw here lands in the catch below, which leaves the transaction unfinished and the
      // record in place.
      check?.();
      // The store forgets a finished transaction. A record that outlives it would look unpaid.
      if (!record.confirmed) await persistPendingPurchase(buyer, { ...record, confirmed: true });
      await buyer.store.finish(transaction, record.consumable);
      check?.();
      await completePurchase(buyer, record);
      // Reached only when every step has succeeded. Until then the same token can be confirmed
      // again, and the post is repeated even for a record already marked as confirmed.
      state.rememberCompletedToken(purchaseToken);
      return true;
    } catch (error) {
      if (error instanceof Error) buyer.sayFailure(error, UNCONFIRMED);
      else buyer.say(UNCONFIRMED, 'error');
      return false;
    }
  });
}
