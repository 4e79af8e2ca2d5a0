import { NonpaymentInputError } from '../../../core/messages/inputErrors';
import type { RefundSession } from '../createRefundSession';
import type { CustomerRefundOptions } from '../refundOptions';
import { parseRefund } from '../refundReceipt';
import { refundReason } from '../refundValues';
import { type CustomerRefundView, type RefundWish, requestChecks, unchangedOptions } from '../refundView';
import { blockedBy, confirms } from './legacyRefundRecord';

export interface UnkeyedWrite {
  /** The options that the member saw. */
  seen: CustomerRefundOptions;
  wish: RefundWish;
  /** The refund whose rejection is appealed; null for a new request. */
  appealId: string | null;
}

/** Sends an appeal, or a request without a key, once. Its record blocks the order until a refund shows the write. */
export async function submitWithoutKey(
  { scope, call, current, legacy }: RefundSession,
  readView: () => Promise<CustomerRefundView>,
  { seen, wish, appealId }: UnkeyedWrite,
): Promise<CustomerRefundView> {
  const { amountMinor, exceptionReason } = wish;
  const reason = refundReason(wish.reason);
  const view = await readView();
  if (view.state === 'pending') return view;
  if (appealId === null) requestChecks(view, seen, wish);
  else {
    unchangedOptions(view, seen);
    const rejected = view.records.find(({ id, status }) => id === appealId && status === 'owner_rejected');
    if (rejected?.amountMinor !== amountMinor)
      throw new NonpaymentInputError('原申请当前不符合申诉条件，请重新核对');
  }

  let record = await legacy.write({
    version: 2,
    currency: 'CNY',
    minorUnitScale: 100,
    exceptionReason,
    ...scope,
    action: appealId === null ? 'request' : 'appeal',
    amountMinor,
    reason,
    refundId: appealId,
    acknowledged: false,
  });
  try {
    const request = {
      requestedMinor: amountMinor,
      reason,
      evidence: [],
      diamondExceptionReason: exceptionReason ?? undefined,
    };
    const reply = await (appealId === null
      ? call(`/orders/${scope.orderId}/refunds`, request)
      : call(`/refunds/${appealId}/appeal`, { reason }));
    const refund = parseRefund(reply, scope.accountId);
    const named = { ...record, refundId: appealId ?? refund.id, acknowledged: true };
    const isInReview =
      refund.status === 'platform_review' || (appealId === null && refund.status === 'owner_review');
    if (isInReview && confirms(refund, named)) {
      record = await legacy.write(named);
      return await readView();
    }
  } catch {
    current();
  }
  return blockedBy(view, record, '提交结果尚未核对，请刷新原申请，不要重复提交');
}
