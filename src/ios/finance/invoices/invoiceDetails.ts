import { dateValue } from '../../../core/finance/financialValues';
import { labelFor } from '../../../core/labels';
import { userFacingNotice } from '../../../core/messages/userFacing';
import { textOf } from '../../../core/text';
import { cashMoneyValue } from '../cashUnits';
import type { InvoiceRecord } from '../financialRecords';
import { invoiceLifecycleLabels } from '../invoiceLifecycleLabels';
import type { InvoiceAdjustment } from './customerInvoice';

const ADJUSTMENT_LABELS = { pending: '红冲待处理', issued: '红字发票已开具', rejected: '红冲已退回' };

const named = (name: string, value: unknown) => textOf(value) && `${name}：${textOf(value)}`;
const noticeOf = (text: unknown, fallback: string) => (text ? userFacingNotice(text, fallback) : '');

/** The lines of an invoice's card, for buyer and merchant alike. One that names no stage is still shown. */
export function invoiceDetails(invoice: InvoiceRecord): string[] {
  const money = (minor: unknown) => cashMoneyValue(minor, invoice);
  return [
    labelFor(invoiceLifecycleLabels, invoice.lifecycleStatus),
    `开票方：${invoice.issuerName}`,
    `抬头：${textOf(invoice.purchaserName)}`,
    `类型：${invoice.invoiceKind === 'special' ? '增值税专用发票' : '普通发票'}`,
    `原金额：${money(invoice.amountMinor)}；已红冲：${money(invoice.redAdjustedMinor)}；当前净额：${money(invoice.netAmountMinor)}`,
    `申请时间：${dateValue(invoice.requestedAt)}`,
    named('税号', invoice.purchaserTaxNoMasked),
    named('邮箱', invoice.purchaserEmailMasked),
    named('发票号码', invoice.invoiceNo),
    noticeOf(invoice.rejectionReason, '申请已退回，请核对资料'),
    noticeOf(invoice.failureMessage, '开票结果尚待核对，请查看原申请进度'),
  ].filter(Boolean);
}

export const adjustmentDetails = (adjustment: InvoiceAdjustment): string[] =>
  [
    labelFor(ADJUSTMENT_LABELS, adjustment.status),
    `红冲金额：${cashMoneyValue(adjustment.amountMinor, adjustment)}`,
    noticeOf(adjustment.rejectionReason, '红冲处理需进一步核对'),
  ].filter(Boolean);
