import { isDateTime } from '../../../core/dateTime';
import { isDigest, nativeEntityId } from '../../../core/ids';
import { is } from '../../../core/shape';
import { merchantMinor, merchantRecord } from '../../records/merchantFields';
import { merchantRefund, merchantRefundLabels } from '../../records/merchantRefund';
import { invalidRefund } from './ownerRefundFailure';

export const timestampText = is.filled(80).where(isDateTime);
export const reviewVersion = is.either(isDigest);
export const amount = is.readBy(merchantMinor);

export const readLowerCaseId = (value: unknown): string =>
  nativeEntityId(is.filled(36).require(value, invalidRefund)).toLowerCase();
export const lowerCaseId = is.readBy(readLowerCaseId);

const orderOf = (orderId: string) =>
  is
    .record({
      id: is.equal(orderId),
      currency: is.equal('CNY'),
      minorUnitScale: is.equal(100),
      paidMinor: amount,
      refundedMinor: amount,
      refundableRemainingMinor: amount,
      orderNo: is.filled(128),
      subjectTitle: is.filled(2000),
    })
    .where((order) => order.refundableRemainingMinor === order.paidMinor - order.refundedMinor);

const proceedingsOf = (refundId: string) =>
  is.record({
    id: is.equal(refundId),
    status: is.keyOf(merchantRefundLabels),
    applicantUserId: lowerCaseId,
    ownerDecisionBy: timestampText,
    platformDecisionBy: is.nullable(timestampText),
    decisionReason: is.nullable(is.filled(2000)),
    channelAttemptCount: amount,
    lastChannelError: is.nullable(is.filled(2000)),
  });

/** One refund with the amounts of its order, and the version that a decision must name. */
export function readOwnerRefundReview(reply: unknown, communityId: string, refundId: string) {
  const whole = merchantRecord(reply);
  const order = merchantRecord(whole.order);
  const { number, orderId, requestedMinor, approvedMinor, refundedMinor, reason, createdAt } = merchantRefund(
    whole.refund,
  );
  return {
    ...is
      .record({
        communityId: is.equal(communityId),
        reviewVersion,
        decidedByUserId: is.nullable(lowerCaseId),
      })
      .require(whole, invalidRefund),
    refund: {
      ...proceedingsOf(refundId).require(whole.refund, invalidRefund),
      refundNo: number,
      orderId,
      requestedMinor,
      approvedMinor,
      refundedMinor,
      reason,
      createdAt,
    },
    order: orderOf(orderId).require(order, invalidRefund),
  };
}
export type OwnerRefundReview = ReturnType<typeof readOwnerRefundReview>;
