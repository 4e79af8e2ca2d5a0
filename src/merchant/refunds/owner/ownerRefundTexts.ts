import { percentText, typedYuan } from '../../../core/money';
import type { OwnerRefundDecision } from './ownerRefundDecision';
import type { OwnerRefundReview } from './ownerRefundReview';

function decisionText({ approvedMinor, approvedBps }: OwnerRefundDecision): string {
  if (approvedBps !== undefined) return `同意原申请的 ${percentText(approvedBps)}`;
  return approvedMinor === undefined ? '拒绝，不批准退款金额' : `同意 ${typedYuan(approvedMinor)} 元人民币`;
}

export const decisionQuestion = ({ refund, order }: OwnerRefundReview, body: OwnerRefundDecision) =>
  [
    `原退款单号：${refund.refundNo}`,
    `原订单单号：${order.orderNo}`,
    `申请金额：${typedYuan(refund.requestedMinor)} 元人民币`,
    `本次读取的原单未退金额：${typedYuan(order.refundableRemainingMinor)} 元`,
    `本次决定：${decisionText(body)}`,
    `审核理由：${body.reason}`,
    '审核通过不等于到账；提交前仍会重新核对原记录。',
  ].join('\n');
