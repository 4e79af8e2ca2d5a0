/*
 * Reads the server's refund options for an order and refuses them unless they agree with the order
 * summary read before. `optionsOf` builds the check from that summary, with `readException` and
 * `readHandling` for the nested parts. After it passes, `readCustomerRefundOptions` joins fields
 * of the reply with those of the summary, so later code can rely on amounts, channel and
 * exceptions fitting together.
 */
import { areDistinct } from '../../core/areDistinct';
import { isOneOf } from '../../core/json';
import { NonpaymentInputError, refusal } from '../../core/messages/inputErrors';
import { type Checked, is } from '../../core/shape';
import type { RefundOrderSummary } from './refundOrder';
import { exceptionCode, orderAmount, refundReason, refundReply } from './refundValues';

/**
 * The kind, its channels and its flag belong together: a store channel under the provider kind
 * matches neither record.
 */
const handlings = is.either(
  is.record({
    kind: is.equal('platform_review_then_provider'),
    channel: is.oneOf(['wechat', 'alipay', 'google_play']),
    executionRequiresProviderReadiness: is.equal(true),
  }),
  is.record({
    kind: is.equal('platform_review_then_store'),
    channel: is.oneOf(['apple_iap', 'huawei_iap']),
    automaticExecutionAvailable: is.equal(false),
  }),
);

/** Whether and how the server would refund an order. */
export interface CustomerRefundOptions {
  id: string;
  orderNo: string;
  title: string;
  status: string;
  subjectType: string;
  medium: 'rmb';
  currency: 'CNY';
  minorUnitScale: 100;
  /**
   * In fen, at most `paidMinor` and equal to what the order itself reported.
   */
  remainingMinor: number;
  paidMinor: number;
  canRequest: boolean;
  requestReason: string;
  optionsMessage: string;
  /**
   * Null when the server sent no handling.
   */
  handling: Pick<Checked<typeof handlings>, 'kind' | 'channel'> | null;
  /** A recharge of diamonds is refunded only for one of the `exceptionReasons`. */
  requiresDiamondException: boolean;
  exceptionReasons: { code: string; label: string }[];
}

/**
 * The reasons accepted with `canRequest: false`. With true, `eligible` alone will do, so flag and
 * reason can't contradict each other.
 */
const REFUSALS = ['non_refundable', 'order_not_paid', 'no_remaining_amount', 'active_request'];
const unsoundExceptions = refusal('充值异常选项暂时无法核对');

function readException(entry: unknown) {
  const fields = refundReply(entry);
  const [code, label] = [refundReason(fields.code), refundReason(fields.label)];
  // The code is checked as it was sent, before `refundReason` has read it. The label goes onto a
  // button, so it is limited to 200 characters and may hold no control characters such as line
  // breaks.
  if (!exceptionCode.read(fields.code) || label.length > 200 || /\p{Cc}/u.test(label))
    throw unsoundExceptions();
  return { code, label };
}

function readHandling(
  value: unknown,
  { paymentChannel }: RefundOrderSummary,
): CustomerRefundOptions['handling'] {
  if (value === undefined) return null;
  const { kind, channel } = handlings.require(refundReply(value), refusal('退款处理方式暂时无法核对'));
  // An order without a payment channel has nothing to compare, so the reply's channel is taken as
  // it is.
  if (paymentChannel && channel !== paymentChannel)
    throw new NonpaymentInputError('退款处理渠道与原订单不一致');
  return { kind, channel };
}

/**
 * Made per order, since several fields must equal that order's values. If the summary has no
 * remaining amount, its null equals no number and the reply is refused. With 900 paid and 900 left
 * in the summary, a reply saying 800 left is refused too, though 800 is within what was paid.
 */
const optionsOf = (summary: RefundOrderSummary) =>
  is
    .record({
      contractVersion: is.equal('consumer-refund-options-v1'),
      orderId: is.equal(summary.id),
      orderStatus: is.equal(summary.status),
      subjectType: is.string.where((type) => type !== '' && type === summary.subjectType),
      medium: is.equal('rmb'),
      currency: is.equal('CNY'),
      minorUnitScale: is.equal(100),
      paidMinor: is.readBy(orderAmount).where((paid) => paid === summary.money.paidMinor),
      canRequest: is.boolean,
      reason: is.string,
      requiresDiamondException: is.boolean,
      exceptionReasons: is.list(is.readBy(readException), 0, 30),
      refundableRemainingMinor: is.readBy(orderAmount),
      handling: is.readBy((handling) => readHandling(handling, summary)),
      message: is.readBy(refundReason),
    })
    .where(({ canRequest, reason }) => (canRequest ? reason === 'eligible' : isOneOf(REFUSALS, reason)))
    .where(
      ({ refundableRemainingMinor: left, paidMinor }) =>
        left <= paidMinor && left === summary.refundRemainingMinor,
      refusal('退款申请额度暂时无法核对'),
    )
    .where(({ requiresDiamondException, exceptionReasons, subjectType }) => {
      // Exceptions are all or nothing: an order that needs none must list none, and one that needs
      // them must be for diamonds and list at least one. Codes must differ because the form finds
      // the chosen exception by its code.
      const codes = exceptionReasons.map(({ code }) => code);
      if (!requiresDiamondException) return codes.length === 0;
      return subjectType === 'diamond' && codes.length > 0 && areDistinct(codes);
    }, unsoundExceptions);

export function readCustomerRefundOptions(
  reply: unknown,
  summary: RefundOrderSummary,
): CustomerRefundOptions {
  // Checked first, so an order paid in diamonds gets this sentence and not the general one about
  // options.
  if (summary.medium === 'diamond') throw new NonpaymentInputError('当前订单不属于人民币退款范围');
  // The sentence given here is the general one. Checks that carry their own, such as those on the
  // remaining amount and the exceptions, report that instead.
  const options = optionsOf(summary).require(refundReply(reply), refusal('退款申请条件暂时无法核对'));
  return {
    id: summary.id,
    orderNo: summary.orderNo,
    title: summary.subjectTitle,
    status: summary.status,
    subjectType: options.subjectType,
    medium: options.medium,
    currency: options.currency,
    minorUnitScale: options.minorUnitScale,
    remainingMinor: options.refundableRemainingMinor,
    paidMinor: options.paidMinor,
    canRequest: options.canRequest,
    requestReason: options.message,
    optionsMessage: options.message,
    handling: options.handling,
    requiresDiamondException: options.requiresDiamondException,
    exceptionReasons: options.exceptionReasons,
  };
}
