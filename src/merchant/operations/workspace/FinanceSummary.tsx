import { labelFor } from '../../../core/labels';
import { yuanText } from '../../../core/money';
import { AndroidEditorButton, AndroidFlatSection } from '../../../ui/pageChrome';
import { Notice, RecordCard, RecordLine, TextLine } from '../../../ui/widgets';
import type { MerchantFinanceDashboard, MerchantOrderLine } from '../../records/merchantFinanceDashboard';

const ORDER_LABELS = {
  pending_payment: '待支付',
  paid: '已支付',
  partially_refunded: '部分退款',
  refunded: '已退款',
  closed: '已关闭',
  cancelled: '已取消',
};

interface FinanceSummaryProps {
  dashboard: MerchantFinanceDashboard;
  /** How many orders and how many settlements show. */
  limit: number;
  onUnfold: () => void;
}

export function FinanceSummary({ dashboard, limit, onUnfold }: FinanceSummaryProps) {
  const { totals, orders, settlements } = dashboard;
  return (
    <>
      <RecordCard title={dashboard.merchantName ?? '尚未建立经营主体'}>
        {dashboard.unit === 'CNY' ? (
          <>
            <RecordLine>{`经营收入：${yuanText(totals.grossSalesMinor)}`}</RecordLine>
            <RecordLine>{`待结算：${yuanText(totals.pendingSettlementMinor)}`}</RecordLine>
          </>
        ) : (
          <Notice>当前财务摘要未明确币种，暂不将金额显示为人民币或钻石，请等待平台核对。</Notice>
        )}
        <RecordLine>
          {`待处理退款 ${totals.refundTaskCount} · 待开票 ${totals.invoiceTaskCount} · 待红字调整 ${totals.invoiceAdjustmentTaskCount}`}
        </RecordLine>
        <RecordLine>{`订单 ${dashboard.orderCount} · 对账异常 ${totals.reconciliationExceptionCount}`}</RecordLine>
      </RecordCard>
      {orders.slice(0, limit).map((order) => (
        <OrderLine key={order.orderId} order={order} />
      ))}
      {settlements.slice(0, limit).map(({ id, number, statusLabel }) => (
        <AndroidFlatSection key={id}>
          <TextLine>{`${number} · ${statusLabel}`}</TextLine>
        </AndroidFlatSection>
      ))}
      {Math.max(orders.length, settlements.length) > limit && (
        <AndroidEditorButton title="展开更多对账明细" variant="light" onPress={onUnfold} />
      )}
    </>
  );
}

function OrderLine({ order }: { order: MerchantOrderLine }) {
  return (
    <AndroidFlatSection>
      <TextLine>{`${order.title} · ${order.number}`}</TextLine>
      <TextLine kind="hint">{`${labelFor(ORDER_LABELS, order.status, '订单状态待核对')} · ${order.splitStatus}`}</TextLine>
      {order.unit === 'CNY' && (
        <TextLine>{`原订单金额 ${yuanText(order.paidMinor)} · 已退 ${yuanText(order.refundedMinor)}`}</TextLine>
      )}
    </AndroidFlatSection>
  );
}
