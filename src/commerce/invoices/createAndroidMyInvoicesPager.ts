import { createViewState } from '../../core/createViewState';
import { createLatestRequest } from '../../core/currentness/createLatestRequest';
import { mergePageById, PAGE_SIZE } from '../../core/paging/pages';
import { afterSalesFault, invoicesDenied, type AfterSalesRecord } from '../afterSales/afterSalesRecord';
import { type InvoicePage, newestFirst } from '../afterSales/invoiceRecords';
import { refusalOf } from './documents/invoiceDocumentErrors';

const LAST_PAGE = 100_000;
const ATTEMPTS = 2;

/** Its `page` is the number of pages that it holds. */
type Range = Pick<InvoicePage, 'items' | 'total' | 'page' | 'pageCount'>;

export interface MyInvoicesSnapshot extends Range {
  status: 'idle' | 'loading' | 'ready' | 'error' | 'suspended';
  error: string;
}

export interface MyInvoicesSource {
  page: (page: number, pageSize: number, signal: AbortSignal) => Promise<InvoicePage>;
  isCurrent: () => boolean;
}

const EMPTY: Range = { items: [], total: 0, page: 0, pageCount: 1 };

export const hasMoreInvoices = ({ status, page, pageCount }: MyInvoicesSnapshot): boolean =>
  status === 'ready' && page < Math.min(pageCount, LAST_PAGE);

const merged = (known: AfterSalesRecord[], more: AfterSalesRecord[]) =>
  mergePageById(known, more, ({ id }) => id.toLowerCase()).sort(newestFirst);

/** The range with its next page; null when the list has changed in between. */
function extended(range: Range, { page, total, pageCount, items }: InvoicePage): Range | null {
  const all = merged(range.items, items);
  const follows = page === range.page + 1 && total === range.total && pageCount === range.pageCount;
  return follows && all.length === range.items.length + items.length
    ? { items: all, page, total, pageCount }
    : null;
}

/** Holds the loaded pages of the member's invoices as one consistent list. */
export function createAndroidMyInvoicesPager(source: MyInvoicesSource) {
  const { getSnapshot, subscribe, change } = createViewState<MyInvoicesSnapshot>({
    ...EMPTY,
    status: 'idle',
    error: '',
  });
  const loads = createLatestRequest();
  let isStopped = false;

  function deny(status: number): void {
    loads.abort();
    change({
      ...EMPTY,
      status: 'error',
      error: invoicesDenied(status),
    });
  }

  async function load(isMore: boolean): Promise<void> {
    const base = getSnapshot();
    if (isStopped || !source.isCurrent() || (isMore && !hasMoreInvoices(base))) return;
    const signal = loads.begin();
    const isCurrent = () => !signal.aborted && source.isCurrent();

    async function read(page: number): Promise<InvoicePage> {
      const reply = await source.page(page, PAGE_SIZE, signal);
      if (!isCurrent()) throw afterSalesFault();
      return reply;
    }

    async function readUpTo(last: number): Promise<Range> {
      for (let attempt = 0; attempt < ATTEMPTS; attempt++) {
        const first = await read(1);
        let range = extended({ ...first, items: [], page: 0 }, first);
        while (range && range.page < Math.min(last, first.pageCount))
          range = extended(range, await read(range.page + 1));
        if (range) return range;
      }
      throw afterSalesFault();
    }

    change({ status: 'loading', error: '' });
    try {
      const last = isMore ? base.page + 1 : base.page;
      const range = (isMore && extended(base, await read(last))) || (await readUpTo(last));
      if (isCurrent()) change({ ...range, status: 'ready' });
    } catch (failure) {
      if (!isCurrent()) return;
      const status = refusalOf(failure);
      if (status) deny(status);
      else change({ status: 'error', error: '发票暂时无法核对，已保留此前记录，请重新加载。' });
    }
  }

  function stop(kept: Partial<Range>): void {
    isStopped = true;
    loads.abort();
    change({ ...kept, status: 'suspended', error: '' });
  }

  return {
    getSnapshot,
    subscribe,
    deny,
    refresh: () => load(false),
    loadMore: () => load(true),
    resume(): Promise<void> {
      isStopped = false;
      return load(false);
    },
    suspend: () => stop({}),
    retire: () => stop(EMPTY),
  };
}
