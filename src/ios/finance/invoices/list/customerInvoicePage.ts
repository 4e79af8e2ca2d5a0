import { fault } from '../../../../core/ensure';
import { type FinancialSession, readFinancial } from '../../../../core/finance/financialRequest';
import { isSafeInteger } from '../../../../core/json';
import { followsPolicy, pagesOf } from '../../../../core/paging/checkedPage';
import { normalizePage, type Page, PAGE_SIZE, withPageParams } from '../../../../core/paging/pages';
import { isFilledText, textOf } from '../../../../core/text';
import type { InvoiceRecord } from '../../financialRecords';
import { customerInvoice } from '../customerInvoice';

export type InvoicePage = Required<Page<InvoiceRecord>>;

export const LAST_PAGE = 100_000;

export const listChanged = fault('发票列表已变化，请重新读取');

const timeOf = ({ requestedAt }: InvoiceRecord) => Date.parse(textOf(requestedAt));

/** The newest comes first, at equal times the larger id, and no id twice. */
export function areOrdered(rows: readonly InvoiceRecord[]): boolean {
  const isInPlace = (row: InvoiceRecord, before?: InvoiceRecord) =>
    !before || timeOf(before) > timeOf(row) || (timeOf(before) === timeOf(row) && before.id > row.id);
  const ids = new Set(rows.map(({ id }) => id).filter(isFilledText));
  return ids.size === rows.length && rows.every((row, place) => isInPlace(row, rows[place - 1]));
}

export function orderedInvoiceRows(rows: InvoiceRecord[]): InvoiceRecord[] {
  if (!areOrdered(rows)) throw listChanged();
  return rows;
}

export function customerInvoicePage(
  reply: unknown,
  accountId: string,
  asked: number,
  pageSize = PAGE_SIZE,
): InvoicePage {
  const isAskable = isSafeInteger(asked, 1, LAST_PAGE) && isSafeInteger(pageSize, 1, 100);
  if (!isAskable || !followsPolicy(reply, asked, pageSize, 'clamp')) {
    throw new Error('发票记录暂时无法核对，请重新读取');
  }
  const { total, page, items } = normalizePage(reply);
  const rows = orderedInvoiceRows(items.map((item) => customerInvoice(item, accountId)));
  return { total, page, pageSize, pageCount: pagesOf(total, pageSize), items: rows };
}

export function loadCustomerInvoicePage(
  scope: FinancialSession,
  page: number,
  signal: AbortSignal,
  isCurrent: () => boolean,
): Promise<InvoicePage> {
  const read = (reply: unknown) => customerInvoicePage(reply, scope.accountId, page);
  return readFinancial(scope, 'account', withPageParams('/invoices/me/page', page), signal, read, isCurrent);
}
