/*
 * Builds the refund view from the order, its refunds and, when enabled, its refund options, then
 * weighs it against the locally recorded write. With no such record the view is ready. Otherwise
 * the refunds either confirm the write, which removes the record, or the view is returned as
 * blocked by it.
 */
import { fieldsOf } from '../../core/request/apiError';
import type { RefundSession } from './createRefundSession';
import { readCustomerRefundOptions } from './refundOptions';
import { readCustomerRefundOrder, type RefundOrderSummary } from './refundOrder';
import { type CustomerRefundReceipt, recordsForOrder } from './refundReceipt';
import { requestAvailability } from './refundRules';
import type { CustomerRefundView } from './refundView';
import { blockedBy, confirms } from './unkeyed/legacyRefundRecord';

/** Without options no request can be made, but the order and its refunds can still be read. */
async function readOptions(
  { call, current }: RefundSession,
  summary: RefundOrderSummary,
  records: CustomerRefundReceipt[],
) {
  try {
    const order = readCustomerRefundOptions(await call(`/orders/${summary.id}/refund-options`), summary);
    return { order, requestReason: requestAvailability(order, records) };
  } catch (failure) {
    current();
    // A 401 is passed on to the caller. Other failures cost only the options, because the summary
    // and refunds have been read already.
    if (fieldsOf(failure).status === 401) throw failure;
    return { order: null, requestReason: '退款申请条件暂不可用，请稍后核对；订单与售后记录仍可查看。' };
  }
}

/** The order and its refunds as the server has them. A recorded write that shows among them is settled. */
export async function readRefundView(
  session: RefundSession,
  optionsEnabled: boolean,
): Promise<CustomerRefundView> {
  const { scope, call, legacy } = session;
  const { accountId, orderId } = scope;
  const summary = readCustomerRefundOrder(await call(`/orders/${orderId}`), accountId, orderId);
  // Read before the refund list, so the list compared with it is fetched after that write was
  // recorded.
  const unsettled = await legacy.read();
  const records = await recordsForOrder(call, accountId, orderId);
  const { order, requestReason } = optionsEnabled
    ? await readOptions(session, summary, records)
    : { order: null, requestReason: '退款申请条件尚未开放，订单与售后记录仍可查看。' };
  const view: CustomerRefundView = {
    state: 'ready',
    order,
    summary,
    records,
    canRequest: requestReason === '',
    requestReason,
  };

  if (!unsettled) return view;
  // Without options even a matching refund settles nothing: the record stays and goes on blocking
  // new writes until a later read succeeds.
  if (!order || !records.some((refund) => confirms(refund, unsettled))) return blockedBy(view, unsettled);
  // The record goes only after a match was found. If removal fails, the read fails too and no
  // settled state is reported.
  await legacy.remove();
  // The state tells whether the write had been acknowledged before, or is known only from the
  // refund now listed.
  return { ...view, state: unsettled.acknowledged ? 'submitted' : 'current_state' };
}
