import { isDateTime } from '../../../../core/dateTime';
import { fault } from '../../../../core/ensure';
import { record } from '../../../../core/finance/financialValues';
import { isSameJsonText } from '../../../../core/json';
import { is } from '../../../../core/shape';
import { showsDecision } from '../refundDecision';
import { checkedOwnerReview, type OwnerRefundDecision, type OwnerReviewSnapshot } from './ownerReview';

/** One decision as it was sent, with the review that it rests on. */
export interface OwnerDecisionRequest {
  requestKey: string;
  actorUserId: string;
  communityId: string;
  refundId: string;
  review: OwnerReviewSnapshot;
  body: OwnerRefundDecision;
}

/** What every answer about a decision must repeat. */
const identityOf = (sent: OwnerDecisionRequest) => ({
  requestKey: is.equal(sent.requestKey),
  actorUserId: is.equal(sent.actorUserId),
  communityId: is.equal(sent.communityId),
  refundId: is.equal(sent.refundId),
  orderId: is.equal(sent.review.order.id),
});

export function checkedOwnerReceipt(value: unknown, sent: OwnerDecisionRequest) {
  const { review, body } = sent;
  const result = checkedOwnerReview(record(value).result, sent, sent.refundId);
  const isAsDecided =
    result.decidedByUserId === sent.actorUserId &&
    showsDecision(result.refund, review.refund, body) &&
    isSameJsonText(result.order, review.order);
  const receipt = is
    .record({
      ...identityOf(sent),
      decision: is.equal(body.decision),
      approvedMinor: is.equal(body.approvedMinor ?? null),
      completedAt: isDateTime,
    })
    .where(() => isAsDecided)
    .require(value, fault('原审核回执尚未核实，请保留记录，不要再次提交'));
  return { ...receipt, result };
}
export type OwnerDecisionReceipt = ReturnType<typeof checkedOwnerReceipt>;

/** The server's proof that this request was not applied and never will be. */
export function checkedOwnerRejection(value: unknown, sent: OwnerDecisionRequest) {
  return is
    .record({
      status: is.equal('rejected'),
      code: is.equal('OWNER_REFUND_RECONFIRM_REQUIRED'),
      ...identityOf(sent),
      rejectedAt: isDateTime,
      provesNotApplied: is.equal(true),
      mayStartNewIntent: is.equal(true),
    })
    .require(value, fault('原审核未执行的结果尚未核实，请勿重新提交'));
}
export type OwnerDecisionRejection = ReturnType<typeof checkedOwnerRejection>;

const unsettled = is.record({
  status: is.oneOf(['pending', 'not_found']),
  provesNotApplied: is.equal(false),
  mayStartNewIntent: is.equal(false),
});

export function checkedOwnerLookup(value: unknown, sent: OwnerDecisionRequest) {
  const { status, receipt, rejection } = record(value);
  if (status === 'completed') return { status, receipt: checkedOwnerReceipt(receipt, sent) } as const;
  if (status === 'rejected') return { status, rejection: checkedOwnerRejection(rejection, sent) } as const;
  return unsettled.require(value, fault('原审核结果暂时无法核实，请勿再次提交'));
}
export type OwnerDecisionLookup = ReturnType<typeof checkedOwnerLookup> | null;
