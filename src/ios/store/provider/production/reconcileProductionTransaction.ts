/*
 * Brings an App Store transaction for diamonds to its end: the server posts them, the store
 * finishes the transaction and the record is removed. The outer function matches the transaction,
 * gives it a key and claims the in-flight slot, and the inner one works with the server. The
 * revoked and completed keys in the shared state decide whether a transaction is turned away or
 * answered at once.
 */
import { fault } from '../../../../core/ensure';
import type { StoreTransaction } from '../../../../platform/ports';
import { getIOSProductionScope } from '../../diamondScopes';
import { type PendingStorePurchase, productionPendingFromResult } from '../../pendingPurchase';
import {
  matchesIOSProductionNativePurchase,
  readIOSProductionOriginal,
  readIOSProductionPurchase,
} from '../../productionPurchase';
import { isIOSRevokedTransaction, normalizeIOSAccountToken } from '../../purchaseChecks';
import { type Buyer, DIAMOND_PURCHASES, showReversal } from '../buyer';
import { persistProductionPending } from '../pendingWriters';
import { inProgress, sessionChanged } from '../purchaseLock';
import { fetchProductionPurchase, refreshProductionPolicy } from './productionCheckout';

const REVERSED = '原购买已撤销，请以余额和流水为准';

export const reconciliationDisabled = fault('IOS_PRODUCTION_RECONCILIATION_DISABLED');
export const ifProduction = (record: PendingStorePurchase | null) =>
  record?.productionOriginal ? record : null;

async function reconcile(
  buyer: Buyer,
  transaction: StoreTransaction,
  id: string,
  key: string,
): Promise<boolean> {
  const { state } = buyer;
  const assert = buyer.capture();
  const isInForeground = buyer.noteForeground();
  const policy = await refreshProductionPolicy(buyer);
  assert();
  const stored = ifProduction(buyer.current());
  // A stored purchase may also be settled while only new purchases are enabled. Without a record,
  // reconciliation itself must be enabled.
  if (!policy || !(policy.originalReconciliationEnabled || (stored && policy.newPurchasesEnabled))) {
    throw reconciliationDisabled();
  }
  if (buyer.current() && !stored) throw inProgress();

  const { scope } = policy;
  const original = stored && readIOSProductionOriginal(stored.productionOriginal, scope);
  const expected = { ...original, id, productId: transaction.productId };
  // Read before the confirmation is sent, so a purchase already reversed is never posted.
  const purchase = await fetchProductionPurchase(buyer, scope, expected, assert);
  if (purchase.creditStatus === 'reversed') {
    // Without a record there is nothing to remove, and persistProductionPending would throw.
    if (stored) await persistProductionPending(buyer, null);
    state.revoked.add(key);
    showReversal(buyer, REVERSED);
    return false;
  }
  const record = stored ?? productionPendingFromResult(purchase, buyer.userId);
  // Stored before the post, so a crash after it still leaves a record to query.
  if (!stored) await persistProductionPending(buyer, record);

  const reply = await buyer.post(`${DIAMOND_PURCHASES}/confirm-apple`, {
    signedTransactionInfo: transaction.purchaseToken,
  });
  assert();
  // The first reading is passed as what to expect of this reply.
  const { creditStatus } = readIOSProductionPurchase(reply, scope, purchase);
  if (creditStatus === 'reversed') {
    await persistProductionPending(buyer, null);
    showReversal(buyer, REVERSED);
    return false;
  }
  // A revocation can arrive during the waits above, since its key is added even while this step is
  // in flight.
  if (creditStatus !== 'posted' || state.revoked.has(key)) {
    buyer.say('原交易仍待服务端核验入账，记录已保留，请勿重复付款');
    return false;
  }

  // The throw ends in the caller's catch, so the transaction stays unfinished and the record is
  // kept.
  if (!isInForeground()) throw sessionChanged();
  await buyer.store.finish(transaction, true);
  assert();
  if (!isInForeground() || state.revoked.has(key)) return false;
  // Removed only after the store has finished the transaction. A crash in between leaves a record
  // to ask about, not a loose transaction.
  await persistProductionPending(buyer, null);
  state.rememberCompletedToken(key);
  buyer.ledgerChanged();
  buyer.show({ lastCompleted: record, message: '原交易已核验，请以账户余额和流水为准', tone: 'success' });
  return true;
}

/** True when the server has posted the diamonds of this transaction and it's finished. */
export async function reconcileProductionTransaction(
  buyer: Buyer,
  transaction: StoreTransaction,
): Promise<boolean> {
  const { state, userId } = buyer;
  const scope = getIOSProductionScope(userId);
  // The last completed purchase counts too, so a repeated report or a late revocation of it still
  // finds its subject.
  const subject = ifProduction(buyer.current()) ?? ifProduction(state.getSnapshot().lastCompleted);
  // Without a subject, the account token of the transaction serves as the purchase's id.
  const id = subject?.recordId ?? normalizeIOSAccountToken(transaction.appAccountToken);
  const { productId } = subject ?? transaction;
  if (!scope || !id || !matchesIOSProductionNativePurchase(transaction, { id, productId })) return false;

  const name =
    ('transactionId' in transaction ? transaction.transactionId : transaction.id) ??
    transaction.purchaseToken;
  // Account, server and namespace are part of the key, so the same transaction name elsewhere
  // isn't taken for this one.
  const key = [userId, scope.apiUrl, scope.intentNamespace, name].join('|');
  if (isIOSRevokedTransaction(transaction)) {
    if (subject?.ownerUserId !== userId) return false;
    // Noted before the in-flight test, so a running reconcile sees it. This call then answers
    // false below.
    state.revoked.add(key);
    showReversal(buyer, '收到原交易撤销信息，请查询原单；余额以服务端记录为准');
  }
  if (state.inFlight() || state.revoked.has(key)) return false;
  if (state.isCompleted(key)) return true;

  return state
    .whileInFlight({ value: key, isRecovery: false }, () => reconcile(buyer, transaction, id, key))
    .catch(() => {
      buyer.say('原交易暂不能确认，记录已保留，请勿重复付款');
      return false;
    });
}
