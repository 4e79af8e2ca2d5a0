import { NonpaymentInputError } from '../../core/messages/inputErrors';
import { isYuanText, yuanToFen } from '../../core/money';
import type { CustomerRefundOptions } from './refundOptions';
import { type CustomerRefundReceipt, isFinalRefund } from './refundReceipt';

const REFUNDABLE = [
  'paid_post',
  'course',
  'activity_registration',
  'community_membership',
  'resource_package',
  'community_plan',
  'diamond',
];

/** Why no new request may be made for an order; the empty text when one may. */
export function requestAvailability(
  options: CustomerRefundOptions,
  records: readonly CustomerRefundReceipt[],
): string {
  const { subjectType, status, remainingMinor } = options;
  if (!options.canRequest) return options.requestReason;
  if (subjectType === 'creation_code') return '创建码购买后不可退款';
  if (!REFUNDABLE.includes(subjectType)) return '此订单类型尚未开放退款申请';
  const isPaid = status === 'paid' || status === 'partially_refunded';
  if (!isPaid || remainingMinor < 1) return '订单当前不符合退款申请条件';
  return records.every(isFinalRefund) ? '' : '已有退款申请，请查看处理进度或对拒绝结果申诉';
}

/** The fen of the yuan that the member has typed. */
export function customerRefundAmount(
  { remainingMinor }: Pick<CustomerRefundOptions, 'remainingMinor'>,
  typed: string,
): number {
  if (remainingMinor < 1) throw new NonpaymentInputError('这笔订单已没有可申请的退款额度');
  const text = typed.trim();
  if (!isYuanText(text)) throw new NonpaymentInputError('请填写有效的退款金额，最多两位小数');
  const minor = yuanToFen(text, { min: 1, max: remainingMinor });
  if (minor === null) throw new NonpaymentInputError('申请金额须大于0，且不能超过原订单可退金额');
  return minor;
}

export function customerRefundHandlingNotice(
  options: Pick<CustomerRefundOptions, 'handling'> | null,
): string {
  const handling = options?.handling;
  if (!handling) return '退款处理方式尚待确认。可申请仅表示可提交平台审核，不代表自动退款或到账。';
  if (handling.kind === 'platform_review_then_provider') {
    return '提交申请仅用于平台审核；后续退款须按原支付渠道处理，审核通过不代表退款成功或到账。';
  }
  const store = handling.channel === 'apple_iap' ? 'Apple App Store' : '华为应用商店';
  return `${store}订单的退款须先提交平台审核，再由应用商店处理；平台不会自动退款，审核通过不代表已到账。`;
}
