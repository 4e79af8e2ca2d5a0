/*
 * Turns the server's replies about a plan order into checked values. A reply to a new order and a
 * reply to a recovery lookup both go through `validateOrder`, which compares the order with the
 * journal's record, and then through a payment shape of their own. Mismatches throw a refusal with
 * the reason 'order' or 'price'. Whether a paid order has taken effect is a separate question,
 * answered with a boolean from the order and the workspace.
 */
import { isDateTime } from '../../../core/dateTime';
import { isUuidText } from '../../../core/ids';
import { recordOf } from '../../../core/json';
import { is } from '../../../core/shape';
import { type ConsumerOrder, verifyConsumerOrder } from '../../finance/financialRecords';
import { instantOf, same, sameId } from '../planValues';
import { CommunityPlanPurchaseError, demand, refusal } from './CommunityPlanPurchaseError';
import type { PlanPurchaseOriginal } from './planJournal';
import { isExactOrderPrice, productId } from './planPrices';
import { type PlanReply, validTerm } from './planWorkspace';

const applePayment = { id: isUuidText, channel: is.equal('apple_iap') };

/** A record that knows its order is never pointed at another. */
function validateOrder(value: unknown, record: PlanPurchaseOriginal): ConsumerOrder {
  let order: ConsumerOrder;
  // A record without an order id passes undefined, so there is no known id to compare with yet.
  // Whatever the verifier throws becomes the one reason 'order'.
  try {
    order = verifyConsumerOrder(value, record.orderId ?? undefined);
  } catch {
    throw new CommunityPlanPurchaseError('order');
  }
  is.record({
    id: isUuidText,
    communityId: is.equal(record.communityId),
    subjectType: is.equal('community_plan'),
    subjectId: sameId(record.planId),
    paymentChannel: is.equal('apple_iap'),
    money: is.record({ paidMinor: is.integer(1) }),
    snapshot: is.record({ planLifecycle: is.equal('annual_order_bound_v1') }),
  }).require(order, refusal('order'));
  demand(isExactOrderPrice(order.money), 'price');
  return order;
}

export function readOrderIntent(reply: unknown, record: PlanPurchaseOriginal) {
  const intent = recordOf(reply);
  const order = validateOrder(intent.order, record);
  // The token's mere presence refuses the reply, even when its value is null.
  demand(
    order.status === 'pending_payment' && !('developmentConfirmToken' in recordOf(intent.payment)),
    'order',
  );
  // The store payment must carry the order's id as its account token, because `pendingMatches`
  // later uses that token to recognise the payment.
  const clientPayload = is.record({ productId, appAccountToken: sameId(order.id) });
  const payment = is.record({ ...applePayment, status: is.equal('pending'), clientPayload });
  return { order, payment: payment.require(intent.payment, refusal('order')) };
}

/** Null when the server knows no order under the record's key. */
export function readOrderRecovery(reply: unknown, record: PlanPurchaseOriginal) {
  const { status, canCreateNewOrder, order, commercePayment } = recordOf(reply);
  // Demanded before the status is looked at, so even a 'not_found' reply must deny a new order.
  demand(canCreateNewOrder === false, 'order');
  if (status === 'not_found' && order === null && commercePayment === null) return null;
  demand(status === 'found', 'order');
  const payment = is.record({ ...applePayment, status: is.oneOf(['pending', 'succeeded', 'failed']) });
  return { order: validateOrder(order, record), payment: payment.require(commercePayment, refusal('order')) };
}

/** Whether the community now runs on the very year that this paid order bought. */
export function isInForce(
  order: ConsumerOrder,
  { currentPlan, annualTerm }: PlanReply,
  now: number,
): boolean {
  // An invalid term reads as null, which fails the order comparison below. The year must start at
  // the very instant of payment; its start counts as in force, its expiry no longer does.
  const term = validTerm.read(annualTerm);
  return (
    isDateTime(order.fulfillmentCompletedAt) &&
    term?.orderId === order.id &&
    same(order.subjectId, term.planId) &&
    same(order.subjectId, currentPlan.id) &&
    instantOf(term.startsAt) === instantOf(order.paidAt) &&
    instantOf(term.startsAt) <= now &&
    instantOf(term.expiresAt) > now
  );
}
