/*
 * Takes a declined community plan back to the App Store under the buyer's lock. The request and
 * the stored record are compared field by field, the record is swapped from cancelled to created,
 * and only then is the purchase submitted. The default check refuses, so the path runs on only if
 * the caller passes a check of its own.
 */
import { holdsFields } from '../../../core/json';
import { parsePendingPurchase, type PendingStorePurchase } from '../pendingPurchase';
import { isAnnualOriginalBinding } from '../purchaseChecks';
import type { StorePurchaseRequest } from '../storePurchases';
import type { Check } from '../storeValues';
import type { Buyer } from './buyer';
import { readPendingPurchase } from './pendingStorage';
import { swapAnnualAttemptRecord } from './pendingWriters';
import { isAppStorePlan, planCancelled, planUnavailable, submitStorePurchase } from './submitStorePurchase';

/** This build admits no purchase of a plan in the App Store. */
export function communityPlanGuard(buyer: Buyer): Check {
  const assert = buyer.capture();
  return () => {
    // This goes first, so a session that has ended gives its own error instead of the refusal.
    assert();
    throw planUnavailable();
  };
}

/** Takes up a plan whose price the member had declined, if the record is still exactly that one. */
export const continueOriginalCommunityPlan = (
  buyer: Buyer,
  request: StorePurchaseRequest,
  check = communityPlanGuard(buyer),
) =>
  buyer.run(async () => {
    check();
    const { annualOriginal, recordId, productId, targetEntityId, consumable } = request;
    const isPlan = holdsFields(request, { kind: 'commerce', targetScreen: 'resources' });
    if (
      !isPlan ||
      !isAnnualOriginalBinding(annualOriginal) ||
      !request.validateProduct ||
      !request.onPrepared
    ) {
      throw planUnavailable();
    }
    const text = await readPendingPurchase(buyer.userId);
    // The read gave up control, so the check is repeated before the text is used.
    check();

    const record = parsePendingPurchase(text);
    const { planId, idempotencyKey } = annualOriginal;
    // A plan uses the order's id as its account token too, so request and record must carry
    // recordId in both fields.
    const sale = {
      recordId,
      productId,
      targetEntityId,
      consumable,
      appleAccountToken: recordId,
      productType: 'in-app',
    };
    // The text is compared with the parsed record and with the one in memory, which catches a
    // field lost in parsing and a copy that has moved on. If nothing is in memory, the parsed
    // record stands in.
    if (
      !record?.annualAttempt ||
      !isAppStorePlan(record) ||
      !holdsFields(request, sale) ||
      !holdsFields(record, { ...sale, ownerUserId: buyer.userId, storeState: 'cancelled' }) ||
      !holdsFields(record.annualAttempt, {
        planId,
        idempotencyKey,
        phase: 'app_cancelled_before_dispatch',
      }) ||
      [record, buyer.current() ?? record].some((one) => JSON.stringify(one) !== text)
    ) {
      throw new Error('COMMUNITY_PLAN_PURCHASE_REQUIRES_RECOVERY');
    }

    const annualAttempt = { ...record.annualAttempt, phase: 'preparing' } as const;
    const next: PendingStorePurchase = { ...record, storeState: 'created', annualAttempt };
    // The swap throws if the stored text has changed since it was read, and then nothing is
    // submitted.
    await swapAnnualAttemptRecord(buyer, next, record, check);
    if (!(await submitStorePurchase(buyer, next, check, request))) throw planCancelled();
  });

export const recoverOriginalCommunityPlan = (buyer: Buyer) =>
  buyer.run(() => Promise.reject(new Error('COMMUNITY_PLAN_RECOVERY_UNAVAILABLE')));
