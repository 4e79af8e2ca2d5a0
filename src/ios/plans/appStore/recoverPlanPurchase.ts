/*
 * Settles what became of an App Store plan purchase, starting from the record kept on the phone.
 * The record leads to the server's order, and the order's status becomes the outcome. When the
 * caller wants the store asked too and the order is still unpaid, the store port gets a chance to
 * recover it and the server is then asked again, so the answer rests on the server's order and not
 * on what the store says.
 */
import { serverNow } from '../../../core/serverClock';
import type { ConsumerOrder } from '../../finance/financialRecords';
import { demand } from './CommunityPlanPurchaseError';
import type { PlanPurchaseOriginal } from './planJournal';
import { isInForce } from './planOrder';
import { pendingMatches, type PlanSteps } from './planSteps';

const UNPAID_OUTCOMES = {
  pending_payment: 'pending',
  refunded: 'refunded',
  partially_refunded: 'needs_review',
  closed: 'closed',
  cancelled: 'closed',
} as const;

export interface PlanPurchaseOutcome {
  status:
    | 'none'
    | 'not_found'
    | 'activation_pending'
    | 'active'
    | (typeof UNPAID_OUTCOMES)[keyof typeof UNPAID_OUTCOMES];
  orderId: string | null;
}

/** Asks the server for the record's order, and notes its id. */
async function find({ owner, lookup, journal, active }: PlanSteps, asked: PlanPurchaseOriginal) {
  await owner();
  const order = (await lookup(asked))?.order;
  return order && { order, record: await journal.save({ ...asked, orderId: order.id }, active) };
}

async function statusOf(
  { workspace }: PlanSteps,
  order: ConsumerOrder,
): Promise<PlanPurchaseOutcome['status']> {
  if (order.status !== 'paid') return UNPAID_OUTCOMES[order.status];
  // Payment alone doesn't make the plan active. The workspace is read and checked against the
  // order, and a paid order that isn't in force yet is reported as activation_pending.
  return isInForce(order, await workspace(), serverNow()) ? 'active' : 'activation_pending';
}

/** What became of the purchase on this phone. The store is only asked about an order that is still unpaid. */
export async function recoverPlanPurchase(
  steps: PlanSteps,
  withStore: boolean,
): Promise<PlanPurchaseOutcome> {
  const { journal, active, store, pending } = steps;
  active();
  const stored = await journal.readLocal();
  active();
  if (!stored) return { status: 'none', orderId: null };

  let found = await find(steps, stored);
  if (withStore && found?.order.status === 'pending_payment') {
    const { order, record } = found;
    const { productId, communityId, planId } = record;
    const port = store();
    // A pending store transaction that doesn't match this record stops the recovery here, before
    // it can be tied to this order. With nothing pending, the product id alone is enough.
    demand(productId && (!pending() || pendingMatches(pending(), record)), 'pending');
    await port.recoverOriginal?.({
      kind: 'commerce',
      recordId: order.id,
      productId,
      appleAccountToken: order.id,
      communityId,
      planId,
    });
    // The port's answer is ignored on purpose: only a second look at the order can change the
    // outcome, and it may also come back empty.
    found = await find(steps, record);
  }
  if (!found) return { status: 'not_found', orderId: null };
  return { status: await statusOf(steps, found.order), orderId: found.order.id };
}
