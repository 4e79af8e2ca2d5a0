import { isDateTime } from '../../core/dateTime';
import { fault } from '../../core/ensure';
import { is } from '../../core/shape';
import { isDisplayText } from '../../core/text';
import type { AfterSalesKind } from '../../navigation/afterSalesTarget';

/** By how much an invoice was written down after a refund. */
export interface InvoiceAdjustment {
  id: string;
  statusLabel: string;
  amountMinor: number;
}

/** A refund or an invoice, as the member's lists hold it. Amounts are in fen. */
export interface AfterSalesRecord {
  id: string;
  kind: AfterSalesKind;
  number: string;
  orderId: string | null;
  /** A refund's reason, or an invoice's item. */
  title: string;
  status: string;
  statusLabel: string;
  createdAt: string;
  amountMinor: number;
  approvedMinor: number | null;
  /** What was refunded, or written down. */
  adjustedMinor: number;
  netMinor: number | null;
  issuerName: string | null;
  adjustments: InvoiceAdjustment[];
  /** Only an invoice that was read page by page has it. */
  sourcePage?: number;
}

export const afterSalesFault = fault('售后记录暂时无法核对，请刷新后重试');

export const invoicesDenied = (status: number): string =>
  status === 401 ? '登录已过期，请重新登录。' : '当前账号无权查看这些发票。';

export const minorAmount = is.integer(0);
/** A number or a name that shows as it's written. */
export const cleanText = is.filled(120).where((text) => text === text.trim() && isDisplayText(text, 120));
export const timeText = is.filled(64).where(isDateTime);
