import { isSameJson } from '../../../core/journal/fingerprints';
import { hasExactKeys } from '../../../core/json';
import { is } from '../../../core/shape';
import { merchantRecord } from '../../records/merchantFields';
import { approvedAmount, readStoredDecision } from './ownerRefundDecision';
import { invalidRefund } from './ownerRefundFailure';
import {
  identityOf,
  originalOf,
  type OwnerRefundDecisionRecord,
  readOwnerRefundRejection,
} from './ownerRefundRecord';
import { readOwnerRefundReview, timestampText } from './ownerRefundReview';

/** A receipt counts only if it shows the recorded decision, applied to the recorded amounts. */
export function readOwnerRefundReceipt(reply: unknown, record: OwnerRefundDecisionRecord) {
  const { accountId, communityId, original } = record;
  const body = readStoredDecision(record.bodyJson, communityId);
  const result = readOwnerRefundReview(merchantRecord(reply).result, communityId, original.refundId);
  const approved = approvedAmount(body, original.requestedMinor);
  const { refund, order, decidedByUserId } = result;
  const isAsDecided =
    decidedByUserId === accountId &&
    isSameJson(originalOf(result), original) &&
    refund.status === (body.decision === 'approve' ? 'processing' : 'owner_rejected') &&
    refund.approvedMinor === approved &&
    refund.decisionReason === body.reason &&
    (approved === null || (approved > 0 && approved <= order.refundableRemainingMinor));
  if (!isAsDecided) throw invalidRefund();

  const receipt = is.record({
    ...identityOf(record),
    decision: is.equal(body.decision),
    approvedMinor: is.equal(approved),
    completedAt: timestampText,
  });
  return { ...receipt.require(reply, invalidRefund), result };
}
export type OwnerRefundReceipt = ReturnType<typeof readOwnerRefundReceipt>;

const unsettled = is.exact({
  status: is.oneOf(['pending', 'not_found']),
  provesNotApplied: is.equal(false),
  mayStartNewIntent: is.equal(false),
});

export function readOwnerRefundLookup(reply: unknown, record: OwnerRefundDecisionRecord) {
  const answer = merchantRecord(reply);
  if (answer.status === 'completed') {
    return { status: 'completed', receipt: readOwnerRefundReceipt(answer.receipt, record) } as const;
  }
  if (answer.status === 'rejected' && hasExactKeys(answer, ['status', 'rejection'])) {
    return { status: 'rejected', rejection: readOwnerRefundRejection(answer.rejection, record) } as const;
  }
  return unsettled.require(answer, invalidRefund);
}
export type OwnerRefundLookupResult = ReturnType<typeof readOwnerRefundLookup> | null;
