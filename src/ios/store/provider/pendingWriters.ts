/*
 * Writes and removes the pending purchase record, in storage first and then in the view, so a
 * failed write leaves the view as it was. Records with a productionOriginal have a key of their
 * own, and the others share the account's plain key. Production records and annual plans are
 * compared with what is stored before anything is overwritten.
 */
import { fault } from '../../../core/ensure';
import { queued } from '../../../core/journal/exclusive';
import { createJournalRecord } from '../../../core/journal/journalRecord';
import { securePaymentStorage as storage } from '../../../core/session/sessionStorage';
import { getIOSProductionScope } from '../diamondScopes';
import { parseProductionPending, type PendingStorePurchase } from '../pendingPurchase';
import { originalUnconfirmed, readIOSProductionOriginal } from '../productionPurchase';
import { isAnnualStoreAttempt } from '../purchaseChecks';
import type { Check } from '../storeValues';
import type { Buyer } from './buyer';
import { pendingPurchaseKey, productionPendingKey } from './pendingStorage';

/**
 * The writers that compare first take turns by key, so no other queued write can land between
 * their read and their write.
 */
const inTurn = (key: string, write: () => Promise<void>) => queued({ space: 'store purchase', key }, write);

/** Null removes the record. */
export async function persistPendingPurchase(
  buyer: Buyer,
  record: PendingStorePurchase | null,
): Promise<void> {
  // A removal names no record, so the current one decides which key is cleared.
  if ((record ?? buyer.current())?.productionOriginal) return persistProductionPending(buyer, record);
  if (record) await storage.write(pendingPurchaseKey(record.ownerUserId), JSON.stringify(record));
  else await storage.remove(pendingPurchaseKey(buyer.userId));
  buyer.show({ pending: record });
}

/** Never writes over another purchase, nor over what can't be read. */
export async function persistProductionPending(
  buyer: Buyer,
  record: PendingStorePurchase | null,
  callerCheck?: Check,
): Promise<void> {
  const { userId } = buyer;
  // For a removal the current record says which purchase is meant. If there is none, the next
  // check throws.
  const subject = record ?? buyer.current();
  const scope = getIOSProductionScope(userId);
  if (!scope || subject?.ownerUserId !== userId) throw originalUnconfirmed();
  // The result is dropped: the call only checks the original against this scope.
  readIOSProductionOriginal(subject.productionOriginal, scope);

  const assert = buyer.capture();
  const check = () => {
    assert();
    callerCheck?.();
  };
  const key = productionPendingKey(userId);
  const stored = createJournalRecord({ storage, key, check, unsaved: null });
  return inTurn(key, async () => {
    const text = await stored.read();
    // An empty key passes. With A stored, writing or removing A passes too, but B throws, and so
    // does text that gives no record.
    if (text !== null && parseProductionPending(text, userId)?.recordId !== subject.recordId) {
      throw new Error('IOS_PRODUCTION_ORIGINAL_RECORD_CHANGED');
    }
    await (record ? stored.write(JSON.stringify(record)) : stored.remove());
    buyer.show({ pending: record });
  });
}

/** Writes only over exactly the text of the expected record. */
export function swapAnnualAttemptRecord(
  buyer: Buyer,
  next: PendingStorePurchase,
  expected: PendingStorePurchase | null,
  check: Check,
): Promise<void> {
  const key = pendingPurchaseKey(buyer.userId);
  const unsaved = fault('COMMUNITY_PLAN_PURCHASE_RECORD_UNCONFIRMED');
  const stored = createJournalRecord({ storage, key, check, unsaved });
  return inTurn(key, async () => {
    check();
    if (!isAnnualStoreAttempt(next.annualAttempt) || next.ownerUserId !== buyer.userId) throw unsaved();
    // If null is expected, the key must be empty, since the right side is then null as well.
    if ((await stored.read()) !== (expected && JSON.stringify(expected))) {
      throw new Error('COMMUNITY_PLAN_PURCHASE_RECORD_CHANGED');
    }
    await stored.write(JSON.stringify(next));
    buyer.show({ pending: next });
  });
}
