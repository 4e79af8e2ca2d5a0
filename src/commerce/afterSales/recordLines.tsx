/*
 * Card lines shared by the views of after-sales records: RecordHead suits both kinds,
 * InvoiceAmounts only invoices. Amounts arrive in fen and go through yuanText for display.
 */
import { androidDateTime } from '../../core/dateTime';
import { yuanText } from '../../core/money';
import { CardLine } from '../orders/CardLine';
import type { AfterSalesRecord } from './afterSalesRecord';

/** What the card of a refund or an invoice begins with. */
export function RecordHead({ record }: { record: AfterSalesRecord }) {
  return (
    <>
      <CardLine>{record.number}</CardLine>
      <CardLine strong>{record.statusLabel}</CardLine>
      <CardLine>{record.title}</CardLine>
      <CardLine>申请时间：{androidDateTime(record.createdAt)}</CardLine>
    </>
  );
}

/**
 * A null netMinor shows as 待确认, so an unknown amount isn't mistaken for zero. Refund records have
 * null there and as issuerName.
 */
export function InvoiceAmounts({ record }: { record: AfterSalesRecord }) {
  return (
    <>
      <CardLine>开票方：{record.issuerName}</CardLine>
      <CardLine>发票金额：{yuanText(record.amountMinor)}</CardLine>
      <CardLine>已冲减金额：{yuanText(record.adjustedMinor)}</CardLine>
      <CardLine>当前票面金额：{record.netMinor === null ? '待确认' : yuanText(record.netMinor)}</CardLine>
    </>
  );
}
