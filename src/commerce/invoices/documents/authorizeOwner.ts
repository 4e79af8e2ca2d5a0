import { PAGE_SIZE } from '../../../core/paging/pages';
import type { AfterSalesRecord } from '../../afterSales/afterSalesRecord';
import type { AfterSalesReadClient } from '../../afterSales/createAndroidAfterSalesReadClient';
import { InvoiceDocumentAccessError, noAccess } from './invoiceDocumentErrors';
import { checkedTarget, type InvoiceDocumentTarget } from './invoiceDocumentTarget';

export type InvoiceHistory = Pick<
  AfterSalesReadClient,
  'accountId' | 'invoicePaginationEnabled' | 'page' | 'invoicePage'
>;

async function listOf(
  history: InvoiceHistory,
  sourcePage: number | undefined,
  signal: AbortSignal,
): Promise<AfterSalesRecord[]> {
  if (history.invoicePaginationEnabled !== (sourcePage !== undefined)) throw noAccess();
  if (sourcePage === undefined) return (await history.page('invoices', 1, PAGE_SIZE, signal)).items;
  const { page, items } = await history.invoicePage(sourcePage, PAGE_SIZE, signal);
  if (page !== sourcePage) throw new InvoiceDocumentAccessError('发票所在页已变化，请刷新原列表再试。');
  return items;
}

/** Proves on a fresh list that the document is still the member's, of the same order and on the same page. */
export async function authorizeOwner(
  history: InvoiceHistory,
  target: InvoiceDocumentTarget,
  signal: AbortSignal,
  guard: (signal: AbortSignal) => void,
): Promise<void> {
  const { kind, invoiceId, targetId, orderId, sourcePage } = checkedTarget(target);
  guard(signal);
  const items = await listOf(history, sourcePage, signal);
  guard(signal);
  const invoice = items.find((item) => item.id === invoiceId && item.kind === 'invoices');
  const isListed =
    invoice?.orderId === orderId &&
    (kind === 'invoice' || invoice.adjustments.some(({ id }) => id === targetId));
  if (!isListed) throw new InvoiceDocumentAccessError('票据资料或查看权限已变化，请刷新记录再试。');
}
