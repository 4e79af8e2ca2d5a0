/*
 * Prints a refund's amounts in yuan, but only after reading its order and finding that it was paid
 * in `rmb`. Every other outcome ends in one line of text without a figure.
 */
import { yuanText } from '../../core/money';
import { useReading } from '../../core/useReading';
import type { OrderReader } from '../orders/AndroidOrderDetailScreen';
import { CardLine } from '../orders/CardLine';
import type { AfterSalesRecord } from './afterSalesRecord';

/** A refund doesn't say whether it counts fen or diamonds. Only its order does. */
export function RefundAmounts({
  record,
  client,
}: {
  record: AfterSalesRecord;
  client: Pick<OrderReader, 'order'>;
}) {
  const { orderId, amountMinor, approvedMinor, adjustedMinor } = record;
  const { value: order, loading } = useReading([client, orderId], {
    read: async (signal) => (orderId ? client.order(orderId, signal) : null),
    failure: () => '',
  });

  if (loading) return <CardLine>正在核对原订单金额…</CardLine>;
  if (order?.medium === 'diamond') return <CardLine>退钻数量请以原订单和钻石账户明细为准。</CardLine>;
  // A refund without an order id reads as null and ends here, as does an unknown medium.
  if (order?.medium !== 'rmb') return <CardLine>金额币种暂未核对，请查看原订单。</CardLine>;
  return (
    <>
      <CardLine>申请金额：{yuanText(amountMinor)}</CardLine>
      <CardLine>审核金额：{approvedMinor === null ? '尚未确认' : yuanText(approvedMinor)}</CardLine>
      <CardLine>已记录退款金额：{yuanText(adjustedMinor)}</CardLine>
      <CardLine>实际到账请以原支付账户为准。</CardLine>
    </>
  );
}
