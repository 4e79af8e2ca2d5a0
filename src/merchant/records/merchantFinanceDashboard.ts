import { areDistinct, haveDistinctIds } from '../../core/areDistinct';
import { is } from '../../core/shape';
import {
  entityId,
  MAX_ROWS,
  merchantDataError,
  merchantFinanceUnit,
  merchantText,
  minor,
  statusLabelOf,
  statusText,
  timestamp,
} from './merchantFields';

const SPLIT_LABELS = {
  not_available: '暂无分账记录',
  pending: '分账处理中',
  succeeded: '已记录分账完成',
  exception: '分账异常待核对',
};

const SETTLEMENT_LABELS = {
  pending: '等待结算',
  processing: '结算处理中',
  succeeded: '服务器记录结算完成',
  failed: '结算未完成',
  reversed: '结算已退回',
};

const orderLine = is
  .record({
    orderId: entityId,
    paidMinor: minor,
    refundedMinor: minor,
    orderNo: merchantText(128),
    subjectTitle: merchantText(2000),
    orderStatus: statusText,
    channelFeeMinor: minor,
    platformFeeMinor: minor,
    beneficiaryNetMinor: minor,
    splitStatus: statusText,
    createdAt: timestamp,
  })
  .where(({ paidMinor, refundedMinor }) => refundedMinor <= paidMinor);

function readOrderLine(reply: unknown) {
  const { orderNo, subjectTitle, orderStatus, beneficiaryNetMinor, splitStatus, ...line } = orderLine.require(
    reply,
    merchantDataError,
  );
  return {
    ...line,
    number: orderNo,
    title: subjectTitle,
    status: orderStatus,
    netMinor: beneficiaryNetMinor,
    splitStatus: statusLabelOf(SPLIT_LABELS, splitStatus),
    unit: merchantFinanceUnit(reply),
  };
}

const settlementLine = is.record({
  id: entityId,
  settlementNo: merchantText(128),
  status: statusText,
  netMinor: minor,
  settledAt: is.nullable(timestamp),
});

function readSettlementLine(reply: unknown) {
  const { settlementNo, ...line } = settlementLine.require(reply, merchantDataError);
  const statusLabel = statusLabelOf(SETTLEMENT_LABELS, line.status);
  return { ...line, number: settlementNo, statusLabel, unit: merchantFinanceUnit(reply) };
}

const totals = is.record({
  grossSalesMinor: minor,
  refundedMinor: minor,
  channelFeeMinor: minor,
  platformFeeMinor: minor,
  promotionMinor: minor,
  contributionMinor: minor,
  reserveMinor: minor,
  beneficiaryNetMinor: minor,
  pendingSettlementMinor: minor,
  settledMinor: minor,
  negativeMinor: minor,
  refundTaskCount: minor,
  invoiceTaskCount: minor,
  invoiceAdjustmentTaskCount: minor,
  reconciliationExceptionCount: minor,
});

const dashboardOf = (communityId: string) =>
  is
    .record({
      communityId: entityId.where((id) => id === communityId),
      totals,
      orders: is
        .list(is.readBy(readOrderLine), 0, MAX_ROWS)
        .where((lines) => areDistinct(lines.map(({ orderId }) => orderId))),
      settlements: is.list(is.readBy(readSettlementLine), 0, MAX_ROWS).where(haveDistinctIds),
      orderCount: minor,
      merchant: is.nullable(is.record({ legalName: merchantText(2000) })),
      generatedAt: timestamp,
    })
    .where(({ orders, orderCount }) => orderCount >= orders.length);

export function merchantFinanceDashboard(reply: unknown, communityId: string) {
  const { merchant, ...dashboard } = dashboardOf(communityId).require(reply, merchantDataError);
  return { ...dashboard, merchantName: merchant?.legalName ?? null, unit: merchantFinanceUnit(reply) };
}

export type MerchantFinanceDashboard = ReturnType<typeof merchantFinanceDashboard>;
export type MerchantOrderLine = ReturnType<typeof readOrderLine>;
export type MerchantSettlementLine = ReturnType<typeof readSettlementLine>;
