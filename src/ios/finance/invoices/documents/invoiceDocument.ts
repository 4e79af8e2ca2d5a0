import type { RunningOperation } from '../../../../core/currentness/createOperations';
import { financialRequest, type FinancialSession } from '../../../../core/finance/financialRequest';
import { serverNow } from '../../../../core/serverClock';
import { links } from '../../../../platform/links';
import type { InvoiceRecord } from '../../financialRecords';
import { hasInvoiceDocument, type InvoiceAdjustment } from '../customerInvoice';
import { loadInvoiceAdjustments, loadInvoices } from '../customerInvoiceClient';
import { type InvoiceDocumentLink, safeInvoiceLink } from './safeInvoiceLink';

/** An invoice's own document, or the red-letter one of its adjustment, as the screen shows them. */
export interface InvoiceDocument {
  scope: FinancialSession;
  invoice: InvoiceRecord;
  adjustment?: InvoiceAdjustment;
}

const FINGERPRINT =
  'id version generation status lifecycleStatus invoiceFileReference providerApplicationId providerInvoiceId';

export const invoiceFingerprint = (invoice: InvoiceRecord): string =>
  JSON.stringify(FINGERPRINT.split(' ').map((field) => invoice[field]));

async function verify(
  { scope, invoice, adjustment }: InvoiceDocument,
  { signal, isCurrent }: RunningOperation,
) {
  const now = (await loadInvoices(scope, signal, isCurrent)).items.find(({ id }) => id === invoice.id);
  if (!now || invoiceFingerprint(now) !== invoiceFingerprint(invoice)) {
    throw new Error('发票状态已变化或未完整读取，请先刷新详情');
  }
  if (!adjustment) return;
  const isSame = (row: InvoiceAdjustment) =>
    row.invoiceId === invoice.id &&
    ['id', 'version', 'redInvoiceFileReference'].every((field) => row[field] === adjustment[field]);
  const rows = await loadInvoiceAdjustments(scope, signal, isCurrent);
  if (!rows.some(isSame)) throw new Error('红字发票已变化，请先刷新详情');
}

export async function acquireInvoiceLink(
  document: InvoiceDocument,
  running: RunningOperation,
): Promise<InvoiceDocumentLink> {
  const { scope, invoice, adjustment } = document;
  await verify(document, running);
  if (!adjustment && !hasInvoiceDocument(invoice)) throw new Error('发票文件尚未准备好');
  const kind = adjustment ? 'invoice-adjustments' : 'invoices';
  const path = `/invoices/documents/${kind}/${encodeURIComponent((adjustment ?? invoice).id)}/download`;
  const options = { retryCount: 0, signal: running.signal };
  return safeInvoiceLink(await financialRequest(scope, path, options, running.isCurrent), false);
}

export async function openInvoiceLink(
  document: InvoiceDocument,
  link: InvoiceDocumentLink,
  running: RunningOperation,
): Promise<void> {
  await verify(document, running);
  if (!running.isCurrent() || link.until <= serverNow())
    throw new Error('下载链接已过期，请重新获取发票文件');
  await links.open(link.url);
}
