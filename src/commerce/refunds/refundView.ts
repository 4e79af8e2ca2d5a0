import { isSameJsonText } from '../../core/json';
import { NonpaymentInputError } from '../../core/messages/inputErrors';
import type { RefundEvidence } from './keyed/refundRequest';
import type { CustomerRefundOptions } from './refundOptions';
import type { RefundOrderSummary } from './refundOrder';
import { type CustomerRefundReceipt, isFinalRefund } from './refundReceipt';
import { orderAmount } from './refundValues';

export type RefundAction = 'request' | 'appeal';

/** What a member asks for. */
export interface RefundWish {
  amountMinor: number;
  reason: string;
  exceptionReason: string | null;
  evidence: RefundEvidence[];
}

export interface PendingRefundDraft extends Omit<RefundWish, 'evidence'> {
  refundId: string | null;
  /** An earlier release wrote it, and nobody knows the unit of its amount. */
  legacy: boolean;
  evidence?: RefundEvidence[];
}

/** Where the refunds of one order stand. */
export interface CustomerRefundView {
  /** In `current_state` the server shows a write whose own reply never came. */
  state: 'ready' | 'pending' | 'submitted' | 'current_state';
  order: CustomerRefundOptions | null;
  summary: RefundOrderSummary;
  records: CustomerRefundReceipt[];
  canRequest: boolean;
  /** Why no request may be made; empty when one may. */
  requestReason: string;
  pendingAction?: RefundAction;
  pendingDraft?: PendingRefundDraft;
  /** The summary is the one that was stored with the request. */
  originalSnapshotOnly?: boolean;
  originalRequest?: RefundWish;
}

/** The view's options, which must still be those that the member saw. */
export function unchangedOptions(
  view: CustomerRefundView,
  seen: CustomerRefundOptions,
): CustomerRefundOptions {
  if (!view.order) throw new NonpaymentInputError(view.requestReason);
  if (!isSameJsonText(view.order, seen))
    throw new NonpaymentInputError('原订单状态或可退金额已变化，请重新核对后填写');
  return view.order;
}

export function requestChecks(view: CustomerRefundView, seen: CustomerRefundOptions, wish: RefundWish): void {
  const { remainingMinor, requiresDiamondException, exceptionReasons } = unchangedOptions(view, seen);
  if (!view.canRequest) throw new NonpaymentInputError(view.requestReason);
  const amount = orderAmount(wish.amountMinor);
  if (amount < 1 || amount > remainingMinor) throw new NonpaymentInputError('申请金额与原订单可退额度不符');
  const isChosen = requiresDiamondException
    ? exceptionReasons.some(({ code }) => code === wish.exceptionReason)
    : wish.exceptionReason === null;
  if (!isChosen) throw new NonpaymentInputError('请明确选择本次充值异常原因');
}

/** A further request may follow only one that has ended, in the same way by its key and in the member's list. */
export const repeatAllowed = (receipt: CustomerRefundReceipt, fresh: CustomerRefundView): boolean =>
  isFinalRefund(receipt) &&
  fresh.canRequest &&
  fresh.records.some((record) => isSameJsonText(record, receipt));
