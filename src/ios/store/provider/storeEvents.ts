/*
 * Reacts to what the store reports: payments, errors, and payments that it holds from before. A
 * payment goes to the Apple checkout flow or to confirmStoreTransaction, depending on whether the
 * pending record claims it. A cancellation clears the pending record unless a payment for it has
 * already been noted.
 */
import { holdsFields } from '../../../core/json';
import type { StoreTransaction } from '../../../platform/ports';
import type { ApplePurchaseV2Flow } from '../apple/createApplePurchaseV2Flow';
import { matchesIOSAccountToken } from '../purchaseChecks';
import { passes } from '../storeValues';
import type { Buyer } from './buyer';
import { confirmStoreTransaction, paysFor } from './confirmStoreTransaction';
import { persistPendingPurchase } from './pendingWriters';
import { CANCELLED, purchaseErrorCode } from './submitStorePurchase';

/** The checkout of diamonds gets every transaction that the pending record doesn't claim. */
export async function handlePurchaseSuccess(
  buyer: Buyer,
  flow: ApplePurchaseV2Flow | null,
  transaction: StoreTransaction,
): Promise<void> {
  const record = buyer.current();
  // Account, platform and product must agree, and the transaction's token must be the record's id.
  // Without a record the token comparison fails, so nothing is claimed.
  const isClaimed =
    holdsFields(record, { ownerUserId: buyer.userId, platform: 'ios', productId: transaction.productId }) &&
    matchesIOSAccountToken(transaction.appAccountToken, record?.recordId);
  if (flow && !isClaimed) {
    const assert = buyer.capture();
    // Taken before the wait, so that the situation now can be compared with the one after the flow
    // has answered.
    const isInForeground = buyer.noteForeground();
    const { handled } = await flow.handleNative(transaction);
    // A transaction that the flow didn't handle falls through to the ordinary confirmation,
    // provided the session and the foreground are still those noted above.
    if (handled || !passes(assert) || !isInForeground()) return;
  }
  await confirmStoreTransaction(buyer, transaction);
}

export function handlePurchaseError(buyer: Buyer, error: unknown): void {
  if (purchaseErrorCode(error) !== 'user-cancelled') {
    return buyer.sayFailure(error, '应用商店购买暂未完成，请稍后重试');
  }
  const record = buyer.current();
  // A payment outweighs a cancellation that arrives late; clearing the record here would lose the
  // order it belongs to.
  if (record && buyer.state.paid.has(record.recordId)) return;
  // Without a current record, whatever is stored isn't the purchase that was cancelled.
  if (record) persistPendingPurchase(buyer, null).catch(() => {});
  buyer.say(CANCELLED);
}

/** Confirms the pending record's payment, if the store holds one from before. */
export async function confirmHeldPurchase(buyer: Buyer): Promise<void> {
  const assert = buyer.capture();
  const transactions = await buyer.store.available();
  assert();
  // Read after the wait, so that a record replaced in the meantime isn't used. One that belongs to
  // another account is left alone.
  const record = buyer.current();
  const payment = record?.ownerUserId === buyer.userId && transactions.find((one) => paysFor(record, one));
  if (payment) await confirmStoreTransaction(buyer, payment);
}
