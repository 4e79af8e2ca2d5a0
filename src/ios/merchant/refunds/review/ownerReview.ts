import { ensure, fault } from '../../../../core/ensure';
import { amountValue, record, textValue } from '../../../../core/finance/financialValues';
import { isDigest, isUuidText } from '../../../../core/ids';
import { is } from '../../../../core/shape';
import { hasCashUnits } from '../../../finance/cashUnits';
import { parseApplicationAmount } from '../../../finance/withdrawal/parseApplicationAmount';
import { awaitsOwner, checkedMerchantRefund } from '../ownerQueueRefund';
import { decisionShape, type SentDecision, sentReason } from '../refundDecision';
import type { FinanceScope } from '../../financeScope';

const UNVERIFIED = '原退款资料尚未核实，请重新读取';

/** A refund with its order, and the version that a decision must name. */
export function checkedOwnerReview(
  value: unknown,
  { communityId }: Pick<FinanceScope, 'communityId'>,
  refundId: string,
) {
  const reply = record(value);
  const order = record(reply.order);
  const given = record(reply.refund);
  const { currency, minorUnitScale } = order;
  ensure(
    ['currency', 'minorUnitScale'].every((unit) => given[unit] === undefined || given[unit] === order[unit]),
    '原退款金额单位不一致，请重新核对',
  );
  const refund = checkedMerchantRefund({ ...given, currency, minorUnitScale });
  const paidMinor = amountValue(order.paidMinor);
  const refundedMinor = amountValue(order.refundedMinor);
  const refundableRemainingMinor = amountValue(order.refundableRemainingMinor);
  ensure(
    refund.id === refundId &&
      order.id === refund.orderId &&
      hasCashUnits(order) &&
      refundedMinor >= 0 &&
      refundedMinor <= paidMinor &&
      refundableRemainingMinor === paidMinor - refundedMinor,
    UNVERIFIED,
  );
  const head = is.record({
    communityId: is.equal(communityId),
    reviewVersion: isDigest,
    decidedByUserId: is.nullable(isUuidText),
  });
  return {
    ...head.require(reply, fault(UNVERIFIED)),
    refund,
    order: {
      id: refund.orderId,
      orderNo: textValue(order.orderNo),
      subjectTitle: textValue(order.subjectTitle),
      currency: 'CNY',
      minorUnitScale: 100,
      paidMinor,
      refundedMinor,
      refundableRemainingMinor,
    },
  };
}
export type OwnerReviewSnapshot = ReturnType<typeof checkedOwnerReview>;

export interface OwnerRefundDecision extends SentDecision {
  communityId: string;
  expectedVersion: string;
}

export function ownerDecisionBody(
  { communityId, reviewVersion, decidedByUserId, refund, order }: OwnerReviewSnapshot,
  chosen: unknown,
  amount: string,
  typedReason: string,
): OwnerRefundDecision {
  const decision = decisionShape.read(chosen);
  const reason = sentReason.read(typedReason.trim());
  ensure(
    awaitsOwner(refund) && decidedByUserId === null && decision && reason,
    '请重新核对原申请、审核决定和理由',
  );
  const body = { communityId, expectedVersion: reviewVersion, decision, reason };
  if (decision === 'reject') return body;
  const approvedMinor = parseApplicationAmount(amount);
  const most = Math.min(refund.requestedMinor, order.refundableRemainingMinor);
  ensure(approvedMinor <= most, '同意金额不能超过申请金额及当前可退余额');
  return { ...body, approvedMinor };
}
