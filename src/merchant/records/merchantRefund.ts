import { NonpaymentInputError } from '../../core/messages/inputErrors';
import { isYuanText, yuanToFen } from '../../core/money';
import { is } from '../../core/shape';
import {
  entityId,
  merchantDataError,
  merchantFinanceUnit,
  merchantText,
  minor,
  statusLabelOf,
  statusText,
  timestamp,
} from './merchantFields';

export const merchantRefundLabels = {
  owner_review: '等待社群审核',
  owner_approved: '审核通过，等待退款处理',
  owner_rejected: '社群审核未通过',
  platform_review: '平台核查中',
  platform_approved: '平台审核通过，等待处理',
  platform_rejected: '平台审核未通过',
  processing: '退款处理中',
  succeeded: '服务器记录退款完成',
  failed: '退款处理未完成',
  closed: '退款申请已关闭',
};

const reasonText = merchantText(2000);

const refundReply = is
  .record({
    requestedMinor: minor,
    approvedMinor: is.nullable(minor),
    refundedMinor: minor,
    id: entityId,
    orderId: entityId,
    refundNo: merchantText(128),
    status: statusText,
    reason: reasonText,
    createdAt: timestamp,
  })
  .where(
    ({ requestedMinor, approvedMinor, refundedMinor }) =>
      approvedMinor === null || (approvedMinor <= requestedMinor && refundedMinor <= approvedMinor),
  );

export function merchantRefund(reply: unknown) {
  const { refundNo, ...refund } = refundReply.require(reply, merchantDataError);
  const statusLabel = statusLabelOf(merchantRefundLabels, refund.status);
  return { ...refund, number: refundNo, statusLabel, unit: merchantFinanceUnit(reply) };
}

export type MerchantRefund = ReturnType<typeof merchantRefund>;

/** A review as it was typed. */
export interface MerchantRefundDecisionInput {
  decision: 'approve' | 'reject';
  mode: 'full' | 'amount' | 'percent';
  /** Yuan or a percentage. */
  value?: string;
  reason: string;
}

export type MerchantRefundDecision =
  | { decision: 'reject'; reason: string }
  | { decision: 'approve'; reason: string; approvedMinor: number }
  | { decision: 'approve'; reason: string; approvedBps: number };

const WHOLE_IN_BPS = 10_000;

/** Typed yuan as fen, or a typed percentage as basis points. */
function hundredthsOf(typed: string, max: number): number {
  if (typed.length > 16 || !isYuanText(typed)) {
    throw new NonpaymentInputError('请输入有效的整数或两位小数，不接受四舍五入');
  }
  const hundredths = yuanToFen(typed, { min: 1, max });
  if (hundredths === null) throw new NonpaymentInputError('审核数额必须大于零且不得超过原申请');
  return hundredths;
}

export function merchantRefundDecision(
  input: MerchantRefundDecisionInput,
  { status, unit, requestedMinor }: MerchantRefund,
): MerchantRefundDecision {
  if (status !== 'owner_review') throw new NonpaymentInputError('退款已不在社群审核阶段，请重新查询');
  const { decision, mode, value = '' } = input;
  const reason = reasonText.require(input.reason, merchantDataError).trim();
  if (decision === 'reject') return { decision, reason };
  if (decision !== 'approve' || unit !== 'CNY' || requestedMinor === 0) {
    throw new NonpaymentInputError(
      '该退款的人民币审核契约尚未确认，请先核对原单；钻石退款不会套用人民币字段或猜测换算',
    );
  }
  switch (mode) {
    case 'full':
      return { decision, reason, approvedMinor: requestedMinor };
    case 'amount':
      return { decision, reason, approvedMinor: hundredthsOf(value.trim(), requestedMinor) };
    case 'percent':
      return { decision, reason, approvedBps: hundredthsOf(value.trim(), WHOLE_IN_BPS) };
    default:
      throw new NonpaymentInputError('请选择有效的审核方式');
  }
}
