/*
 * Recovers diamond purchases without starting a new payment, either from the request that created
 * one or from the record on the phone. Both ways hold the buyer's lock and do their server lookups
 * as a recovery in the in-flight slot. The query from the phone's record leaves that slot before
 * it reconciles, because reconciling is turned away while anything is in flight.
 */
import { securePaymentStorage } from '../../../../core/session/sessionStorage';
import type { StoreTransaction } from '../../../../platform/ports';
import type { AppleDiamondScope } from '../../diamondScopes';
import { parseProductionPending, productionPendingFromResult } from '../../pendingPurchase';
import {
  isProductionRequestOf,
  matchesIOSProductionNativePurchase,
  type ProductionDiamondPurchase,
  type ProductionPurchaseRequest,
  readIOSProductionOriginal,
  readIOSProductionRecovery,
} from '../../productionPurchase';
import type { Check } from '../../storeValues';
import { type Buyer, DIAMOND_PURCHASES, showReversal, unfinishedTransactions } from '../buyer';
import { productionPendingKey } from '../pendingStorage';
import { persistProductionPending } from '../pendingWriters';
import { inProgress } from '../purchaseLock';
import { fetchProductionPurchase, refreshProductionPolicy } from './productionCheckout';
import {
  ifProduction,
  reconcileProductionTransaction,
  reconciliationDisabled,
} from './reconcileProductionTransaction';

/** Runs a step of recovery, alone and under a fresh policy that allows it. */
function recovering<T>(
  buyer: Buyer,
  value: string,
  step: (scope: AppleDiamondScope, assert: Check) => Promise<T>,
) {
  // A confirmation can hold the slot without going through buyer.run, so the lock alone doesn't
  // rule one out.
  if (buyer.state.inFlight()) throw inProgress();
  return buyer.state.whileInFlight({ value, isRecovery: true }, async () => {
    const assert = buyer.capture();
    const policy = await refreshProductionPolicy(buyer);
    assert();
    if (!policy?.originalReconciliationEnabled) throw reconciliationDisabled();
    return step(policy.scope, assert);
  });
}

/** Finds the purchase that a request created, and makes it the pending one unless it was reversed. */
export async function lookupProductionRequest(buyer: Buyer, request: ProductionPurchaseRequest) {
  const { packId, idempotencyKey } = request;
  // Kept outside the step because the lock passes no result on. It stays null if the server knows
  // no such purchase, and a reversed one is returned without being stored.
  let found: ProductionDiamondPurchase | null = null;

  async function lookUp(scope: AppleDiamondScope, assert: Check): Promise<void> {
    // Both values go into the query unescaped, so the pack id must be exactly 36 hex digits or
    // hyphens.
    if (!isProductionRequestOf(request, buyer.userId) || !/^[0-9a-f-]{36}$/i.test(packId)) {
      throw reconciliationDisabled();
    }
    const query = `idempotencyKey=${idempotencyKey}&packId=${packId}&clientPlatform=ios`;
    const headers = { 'Cache-Control': 'no-store' };
    const reply = await buyer.get(`${DIAMOND_PURCHASES}/recovery?${query}`, { headers });
    assert();
    const id = readIOSProductionRecovery(reply, request, scope);
    if (!id) return;
    found = await fetchProductionPurchase(buyer, scope, { id, packId, idempotencyKey }, assert);
    if (found.status === 'reversed') return;
    // With A pending, finding A refreshes its record and finding B throws. A pending record that
    // isn't a production one throws as well.
    if (buyer.current() && ifProduction(buyer.current())?.recordId !== found.id) throw inProgress();
    await persistProductionPending(buyer, productionPendingFromResult(found, buyer.userId));
  }

  return buyer.run(() => recovering(buyer, 'production-request', lookUp)).then(() => found);
}

/** Asks the server about the purchase that the phone holds. Answers the transactions to reconcile, if any may be. */
async function findOriginal(
  buyer: Buyer,
  scope: AppleDiamondScope,
  assert: Check,
): Promise<StoreTransaction[] | void> {
  const { userId, state } = buyer;
  const stored =
    ifProduction(buyer.current()) ??
    parseProductionPending(await securePaymentStorage.read(productionPendingKey(userId)), userId);
  // With nothing pending, the last completed purchase of this account is asked about, so a later
  // reversal of it is still noticed.
  const last = ifProduction(state.getSnapshot().lastCompleted);
  const subject = stored ?? (last?.ownerUserId === userId ? last : null);
  assert();
  if (buyer.current() && !ifProduction(buyer.current())) throw inProgress();

  const expected = subject && {
    ...readIOSProductionOriginal(subject.productionOriginal, scope),
    id: subject.recordId,
    productId: subject.productId,
  };
  if (expected && (await fetchProductionPurchase(buyer, scope, expected, assert)).status === 'reversed') {
    // The removal takes its subject from the current record. One that was only in storage or
    // already completed must be shown first, or the removal would throw.
    buyer.show({ pending: subject });
    await persistProductionPending(buyer, null);
    return showReversal(buyer);
  }
  if (stored) buyer.show({ pending: stored });
  // This answers no transactions, so the caller stops here and the record stays.
  if (!state.getSnapshot().connected) return buyer.say('原单记录已保留；App Store未连接，暂不完成交易');
  const transactions = await unfinishedTransactions(buyer);
  assert();
  // With no known purchase all of them pass, and reconcileProductionTransaction does its own
  // matching.
  return transactions.filter((one) => !expected || matchesIOSProductionNativePurchase(one, expected));
}

export const queryProductionOriginal = (buyer: Buyer) =>
  buyer.run(async () => {
    // Captured outside the recovery, because the loop below still needs it after the slot is free.
    const assert = buyer.capture();
    const transactions = await recovering(buyer, 'production-original', (scope) =>
      findOriginal(buyer, scope, assert),
    );
    if (!transactions) return;
    for (const transaction of transactions) {
      await reconcileProductionTransaction(buyer, transaction);
      assert();
      // A record that is still pending after an attempt is unsettled, so the remaining
      // transactions are left for a later query.
      if (buyer.current()) break;
    }
    if (buyer.current()) buyer.say('原交易记录已保留，请继续查询核验；不会再次发起付款');
  }, true);
