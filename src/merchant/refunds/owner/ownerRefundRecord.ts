import { type Checked, is } from '../../../core/shape';
import { ownerFields, type MerchantScope } from '../../merchantScope';
import { readStoredDecision } from './ownerRefundDecision';
import { invalidRefund } from './ownerRefundFailure';
import { amount, lowerCaseId, type OwnerRefundReview, timestampText } from './ownerRefundReview';

const originalShape = is.exact({
  refundId: lowerCaseId,
  refundNo: is.filled(128),
  orderId: lowerCaseId,
  orderNo: is.filled(128),
  requestedMinor: amount,
  refundedMinor: amount,
  paidMinor: amount,
  orderRefundedMinor: amount,
});

/** The numbers and amounts that a decision was computed from. */
export const originalOf = ({ refund, order }: OwnerRefundReview): Checked<typeof originalShape> => ({
  refundId: refund.id,
  refundNo: refund.refundNo,
  orderId: order.id,
  orderNo: order.orderNo,
  requestedMinor: refund.requestedMinor,
  refundedMinor: refund.refundedMinor,
  paidMinor: order.paidMinor,
  orderRefundedMinor: order.refundedMinor,
});

const sentOf = (scope: MerchantScope) =>
  is.exact({
    version: is.equal(1),
    ...ownerFields(scope),
    requestKey: lowerCaseId,
    bodyJson: is.filled(10_000),
    original: originalShape,
  });
type SentDecision = Checked<typeof sentOf>;

/** What every answer about a decision must repeat. */
export const identityOf = ({ accountId, communityId, original, requestKey }: SentDecision) => ({
  actorUserId: is.equal(accountId),
  communityId: is.equal(communityId),
  refundId: is.equal(original.refundId),
  orderId: is.equal(original.orderId),
  requestKey: is.equal(requestKey),
});

/** The server's proof that this request was not applied and never will be. */
export function readOwnerRefundRejection(value: unknown, record: SentDecision) {
  const fields = {
    status: is.equal('rejected'),
    code: is.equal('OWNER_REFUND_RECONFIRM_REQUIRED'),
    ...identityOf(record),
    rejectedAt: timestampText,
    provesNotApplied: is.equal(true),
    mayStartNewIntent: is.equal(true),
  };
  // The second reading puts the fields into the order in which they are stored.
  return is.record(fields).require(is.exact(fields).read(value), invalidRefund);
}
export type OwnerRefundRejection = ReturnType<typeof readOwnerRefundRejection>;

export interface OwnerRefundDecisionRecord extends SentDecision {
  rejection?: OwnerRefundRejection;
}

export function readOwnerRefundRecord(
  { rejection, ...stored }: Record<string, unknown>,
  scope: MerchantScope,
): OwnerRefundDecisionRecord {
  const sent = sentOf(scope).require(stored, invalidRefund);
  readStoredDecision(sent.bodyJson, scope.communityId);
  return rejection === undefined ? sent : { ...sent, rejection: readOwnerRefundRejection(rejection, sent) };
}
