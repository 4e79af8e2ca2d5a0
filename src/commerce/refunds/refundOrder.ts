/*
 * Reads an order for the refund code, from a server reply or from a stored copy.
 * `readCustomerRefundOrder` adds two refund fields to the ordinary order detail, and
 * `parseSnapshot` sends a stored copy through that same reader, so both sources meet the same
 * checks.
 */
import { refusal } from '../../core/messages/inputErrors';
import type { ConsumerOrder } from '../../wallet/orders/consumerOrder';
import { readAndroidOrderDetail } from '../../wallet/orders/orderDetail';
import { orderAmount, refundReply } from './refundValues';

/** The order that a refund is about. */
export interface RefundOrderSummary extends ConsumerOrder {
  subjectType: string | null;
  /**
   * In fen. Null means that the server didn't say, which is different from 0, nothing left.
   */
  refundRemainingMinor: number | null;
}

const SNAPSHOT_FIELDS = [
  'id',
  'orderNo',
  'subjectTitle',
  'status',
  'createdAt',
  'medium',
  'paymentChannel',
  'diamondAmount',
  'money',
  'payee',
  'subjectType',
  'refundRemainingMinor',
];

export function readCustomerRefundOrder(
  reply: unknown,
  accountId: string,
  orderId: string,
): RefundOrderSummary {
  const { subjectType, refundableRemainingMinor: remaining } = refundReply(reply);
  return {
    ...readAndroidOrderDetail(reply, accountId, orderId),
    subjectType: typeof subjectType === 'string' ? subjectType : null,
    refundRemainingMinor: remaining === undefined ? null : orderAmount(remaining),
  };
}

/** A summary as the journal has kept it. */
export function parseSnapshot(value: unknown, accountId: string, orderId: string): RefundOrderSummary {
  const stored = refundReply(value);
  const unsound = refusal('原订单显示信息不可验证');
  // One unexpected field refuses the whole copy. A field added to the summary must be listed
  // above, or copies containing it can't be read back.
  if (!Object.keys(stored).every((name) => SNAPSHOT_FIELDS.includes(name))) throw unsound();
  // Stored under another name than the server uses. It is renamed for the reader, and null becomes
  // undefined because the reader takes that as absent.
  const refundableRemainingMinor = stored.refundRemainingMinor ?? undefined;
  const summary = readCustomerRefundOrder({ ...stored, refundableRemainingMinor }, accountId, orderId);
  // Compares the stored channel with the one read, so a copy whose channel the reader would alter
  // is refused.
  if (stored.paymentChannel !== summary.paymentChannel) throw unsound();
  return summary;
}
