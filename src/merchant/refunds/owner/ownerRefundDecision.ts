import { parseJsonRecord } from '../../../core/json';
import { type Checked, is } from '../../../core/shape';
import {
  merchantRefund,
  merchantRefundDecision,
  type MerchantRefundDecisionInput,
} from '../../records/merchantRefund';
import { invalidRefund, OwnerRefundFailure } from './ownerRefundFailure';
import { type OwnerRefundReview, readOwnerRefundReview, reviewVersion } from './ownerRefundReview';

const decisionOf = (communityId: string) =>
  is
    .record({
      communityId: is.equal(communityId),
      expectedVersion: reviewVersion,
      decision: is.oneOf(['approve', 'reject']),
      approvedMinor: is.optional(is.integer(1)),
      approvedBps: is.optional(is.integer(1, 10_000)),
      reason: is.filled(2000).where((text) => text === text.trim()),
    })
    .where(
      ({ decision, approvedMinor, approvedBps }) =>
        [approvedMinor, approvedBps].filter(Boolean).length === (decision === 'approve' ? 1 : 0),
    );
export type OwnerRefundDecision = Checked<typeof decisionOf>;

/** A stored body must be, to the byte, what this app would have written. */
export function readStoredDecision(bodyJson: string, communityId: string): OwnerRefundDecision {
  return decisionOf(communityId)
    .where((body) => JSON.stringify(body) === bodyJson)
    .require(parseJsonRecord(bodyJson), invalidRefund);
}

/** Null for a rejection. A share is rounded down, and its product can be too large for a number. */
export function approvedAmount({ approvedMinor, approvedBps }: OwnerRefundDecision, requestedMinor: number) {
  if (approvedBps === undefined) return approvedMinor ?? null;
  return Number((BigInt(requestedMinor) * BigInt(approvedBps)) / BigInt(10_000));
}

export function ownerRefundDecision(
  shown: OwnerRefundReview,
  input: MerchantRefundDecisionInput,
  communityId: string,
): OwnerRefundDecision {
  const { refund, order, ...review } = readOwnerRefundReview(shown, communityId, shown.refund.id);
  const { currency, minorUnitScale } = order;
  const { decision, reason, ...size } = merchantRefundDecision(
    input,
    merchantRefund({ ...refund, currency, minorUnitScale }),
  );
  const body = { communityId, expectedVersion: review.reviewVersion, decision, ...size, reason };
  const approved = approvedAmount(body, refund.requestedMinor);
  if (approved !== null && (approved <= 0 || approved > order.refundableRemainingMinor)) {
    throw new OwnerRefundFailure('conflict', '本次读取的可退金额不足，请重新核对原订单');
  }
  return body;
}
