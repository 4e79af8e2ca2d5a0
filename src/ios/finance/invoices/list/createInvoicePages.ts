import { createViewState } from '../../../../core/createViewState';
import type { FinancialSession } from '../../../../core/finance/financialRequest';
import { userFacingError } from '../../../../core/messages/userFacing';
import { PAGE_SIZE } from '../../../../core/paging/pages';
import { fieldsOf, isAccessRefusal } from '../../../../core/request/apiError';
import {
  areOrdered,
  type InvoicePage,
  LAST_PAGE,
  listChanged,
  loadCustomerInvoicePage,
  orderedInvoiceRows,
} from './customerInvoicePage';

interface Stay {
  isCurrent: () => boolean;
}

/** The rows of all pages up to `page`. */
export interface InvoicePagesState extends InvoicePage {
  loaded: boolean;
  loading: boolean;
  loadingMore: boolean;
  error: string;
  /** The stay in which the rows were confirmed; null while they aren't. */
  trusted: Stay | null;
}

type ReadKind = 'refresh' | 'more';
type LoadPage = (page: number) => Promise<InvoicePage>;

const IDLE = { loading: false, loadingMore: false, error: '', trusted: null };

export const NO_PAGES: InvoicePagesState = {
  items: [],
  total: 0,
  page: 0,
  pageSize: PAGE_SIZE,
  pageCount: 1,
  loaded: false,
  ...IDLE,
};

export const hasMorePages = ({ loaded, page, pageCount }: InvoicePagesState) =>
  loaded && page < Math.min(pageCount, LAST_PAGE);

/** Pages of a list that changed between them are never mixed. */
async function readUpTo(last: number, load: LoadPage): Promise<InvoicePage> {
  let read = await load(1);
  while (read.page < Math.min(last, read.pageCount)) {
    const next = await load(read.page + 1);
    if (next.total !== read.total) throw listChanged();
    read = { ...next, items: orderedInvoiceRows([...read.items, ...next.items]) };
  }
  return read;
}

async function readOn(base: InvoicePage, load: LoadPage): Promise<InvoicePage> {
  const next = await load(base.page + 1);
  const items = [...base.items, ...next.items];
  if (next.total === base.total && areOrdered(items)) return { ...next, items };
  return readUpTo(Math.max(base.page, next.page), load);
}

function sentenceFor(failure: unknown): string {
  const { status } = fieldsOf(failure);
  if (status === 404 || status === 501) return '暂时无法读取发票记录，请稍后重试';
  return userFacingError(failure, '发票记录读取失败，请重试；已读取内容暂予保留', { operation: 'read' });
}

/** One member's invoices, page by page, with one read at a time. */
export function createInvoicePages(scope: FinancialSession) {
  const { getSnapshot, subscribe, change } = createViewState(NO_PAGES);
  let running: AbortController | null = null;
  let failed: ReadKind = 'refresh';

  async function read(kind: ReadKind, stay: Stay): Promise<void> {
    const base = getSnapshot();
    if (running || !stay.isCurrent() || (kind === 'more' && !hasMorePages(base))) return;
    const own = (running = new AbortController());
    const isValid = () => running === own && stay.isCurrent();
    const load: LoadPage = (page) => loadCustomerInvoicePage(scope, page, own.signal, isValid);
    change({ ...IDLE, loading: kind === 'refresh', loadingMore: kind === 'more' });
    try {
      const pages = await (kind === 'more' ? readOn(base, load) : readUpTo(base.page, load));
      if (isValid()) change({ ...pages, ...IDLE, loaded: true, trusted: stay });
    } catch (failure) {
      if (!isValid()) return;
      failed = kind;
      change({ ...(isAccessRefusal(failure) ? NO_PAGES : IDLE), error: sentenceFor(failure) });
    } finally {
      if (running === own) running = null;
    }
  }

  return {
    getSnapshot,
    subscribe,
    refresh: (stay: Stay) => read('refresh', stay),
    async loadMore(stay: Stay): Promise<void> {
      if (!getSnapshot().error) await read('more', stay);
    },
    retry: (stay: Stay) => read(getSnapshot().loaded ? failed : 'refresh', stay),
    abort: (): void => {
      running?.abort();
      running = null;
    },
  };
}
