/*
 * Requests a member's refunds and invoices and passes the raw replies to readers that either
 * return checked records or throw. page serves both kinds but knows only page 1 of invoices, while
 * invoicePage gives real pages, cut on the phone if the server can't page. Successive invoicePage
 * calls share serverPagesInvoices, so a server found unable to page isn't asked again by the same
 * client.
 */
import { isStorageId, paidPostUuid } from '../../core/ids';
import { isSafeInteger } from '../../core/json';
import { type Page, withPageParams } from '../../core/paging/pages';
import { fieldsOf } from '../../core/request/apiError';
import { type ClientContext, scopedRequest, uncached } from '../../core/request/scopedRequest';
import type { AfterSalesKind } from '../../navigation/afterSalesTarget';
import { afterSalesFault, type AfterSalesRecord } from './afterSalesRecord';
import {
  checkInvoicePageParams,
  cutInvoicePage,
  type InvoicePage,
  readAndroidInvoicePage,
  readInvoiceLists,
} from './invoiceRecords';
import { readRefundPage } from './refundRecords';

export const androidMyInvoicePaginationEnabled = true;

export interface AfterSalesReadOptions extends ClientContext {
  accountId: string;
  sessionId: string;
  invoicePaginationEnabled: boolean;
}

export interface AfterSalesReadClient {
  accountId: string;
  scopeKey: string;
  invoicePaginationEnabled: boolean;
  isCurrent: () => boolean;
  /** Invoices all come as page 1, with their adjustments. */
  page: (
    kind: AfterSalesKind,
    page: number,
    pageSize: number,
    signal?: AbortSignal,
  ) => Promise<Page<AfterSalesRecord>>;
  invoicePage: (page: number, pageSize: number, signal?: AbortSignal) => Promise<InvoicePage>;
}

/** Reads a member's refunds and invoices for one screen. */
export function createAndroidAfterSalesReadClient(options: AfterSalesReadOptions): AfterSalesReadClient {
  const { token, sessionId, invoicePaginationEnabled, isCurrent } = options;
  const accountId = paidPostUuid(options.accountId);
  // The session id becomes part of scopeKey, so one that contains the token would carry the token
  // into that key.
  if (!token || !isStorageId(sessionId) || sessionId.includes(token)) throw afterSalesFault();

  function check(signal?: AbortSignal): void {
    if (!isCurrent() || signal?.aborted) throw afterSalesFault();
  }
  const send = scopedRequest({ ...options, check }, { ...uncached, retryCount: 0 });
  let serverPagesInvoices = true;

  async function allInvoices(signal?: AbortSignal): Promise<AfterSalesRecord[]> {
    // Both lists are needed, since each adjustment is matched to its invoice. If either request
    // fails, the whole read fails, and no invoices appear without their adjustments.
    const [invoices, adjustments] = await Promise.all([
      send('/invoices/me', { signal }),
      send('/invoices/me/adjustments', { signal }),
    ]);
    // With paging switched off, only consumer_sale invoices are kept.
    return readInvoiceLists({ invoices, adjustments }, accountId, !invoicePaginationEnabled);
  }

  return {
    accountId,
    scopeKey: `after-sales:${accountId}:${sessionId}`,
    invoicePaginationEnabled,
    isCurrent,

    async page(kind, page, pageSize, signal) {
      if (!isSafeInteger(page, 1) || !isSafeInteger(pageSize, 1, 50)) throw afterSalesFault();
      if (kind === 'refunds') {
        const reply = await send(withPageParams('/refunds/mine/page', page, pageSize), { signal });
        return readRefundPage(reply, accountId, page, pageSize);
      }
      if (page !== 1) throw afterSalesFault();
      const items = await allInvoices(signal);
      // The items may outnumber pageSize, because the whole list is answered as one page.
      return { items, total: items.length, page, pageSize };
    },

    async invoicePage(page, pageSize, signal) {
      check(signal);
      if (!invoicePaginationEnabled) throw new Error('暂时无法读取发票记录，请稍后重试');
      checkInvoicePageParams(page, pageSize);
      if (serverPagesInvoices) {
        try {
          const reply = await send(withPageParams('/invoices/me/page', page, pageSize), { signal });
          return readAndroidInvoicePage(reply, accountId, page, pageSize);
        } catch (failure) {
          const { status } = fieldsOf(failure);
          // Only 404 and 405 count as a server without the paged route. Other failures, such as a
          // 401 or a 500, go to the caller and leave serverPagesInvoices true, so the next call
          // tries the paged route again.
          if (status !== 404 && status !== 405) throw failure;
          serverPagesInvoices = false;
        }
      }
      return cutInvoicePage(await allInvoices(signal), page, pageSize);
    },
  };
}
