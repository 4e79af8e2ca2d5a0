import { createViewState } from '../../core/createViewState';
import { createLatestRequest } from '../../core/currentness/createLatestRequest';
import { mobileErrorMessage } from '../../core/messages/mobileErrorMessage';
import { mergePageById, PAGE_SIZE } from '../../core/paging/pages';
import type { ApiRequest } from '../../core/request/apiClient';
import { fieldsOf } from '../../core/request/apiError';
import { readSearchPage, type SearchResult, type SearchTab } from './searchPage';

export interface SearchPorts {
  token: string;
  request: ApiRequest;
  onSessionExpired: () => void;
}

export interface SearchState {
  /** The member looks at the search. */
  isOpen: boolean;
  /** The query is empty as long as nothing was searched for. */
  query: string;
  tab: SearchTab;
  /** The count rises with each search, also with one for the same words. */
  count: number;
  items: readonly SearchResult[];
  total: number;
  loading: boolean;
  loadingMore: boolean;
  /** The member has been away since the results were read. */
  isStale: boolean;
  /** What's wrong with the words typed. */
  advice: string;
  error: string;
  /** Why there are no more results than these. */
  moreError: string;
}

const MIN_LENGTH = 2;
export const MAX_QUERY_LENGTH = 80;

const nothing = {
  items: [],
  total: 0,
  loading: false,
  loadingMore: false,
  isStale: false,
  advice: '',
  error: '',
  moreError: '',
};

/** Old results may not be used, but when they can't be renewed the member can search for something else. */
export const isSearchUsable = ({ isOpen, isStale, error }: SearchState): boolean =>
  isOpen && (!isStale || error !== '');

export const areResultsShown = ({ isOpen, isStale, loading, error }: SearchState): boolean =>
  isOpen && !isStale && !loading && !error;

const identify = ({ kind, id }: SearchResult) => `${kind}:${id}`;

/** A search that reads while the member looks at it, and again as deep as before when they come back to it. */
export function createSearch({ token, request, onSessionExpired }: SearchPorts) {
  const { getSnapshot, subscribe, change } = createViewState<SearchState>({
    isOpen: false,
    query: '',
    tab: 'all',
    count: 0,
    ...nothing,
  });
  const reading = createLatestRequest();
  /** The pages that make up the results. */
  let depth = 1;

  /** Reads these pages one after the other. The first page replaces what there was. */
  async function load(first: number, last: number): Promise<void> {
    const signal = reading.begin();
    change({ loading: first === 1, loadingMore: first > 1, error: '', moreError: '' });
    const { query, tab } = getSnapshot();
    let { items, total } = getSnapshot();
    let page = first;
    let next: Partial<SearchState>;
    try {
      for (; ; page++) {
        const path = `/search?q=${encodeURIComponent(query)}&type=${tab}&page=${page}&pageSize=${PAGE_SIZE}`;
        const reply = await request(path, { signal, retryCount: 0, suppressSessionExpiry: true }, token);
        if (signal.aborted) return;
        const found = readSearchPage(reply, { query, tab, page });
        items = mergePageById(page === 1 ? [] : items, found.items, identify);
        // An empty page is the end, whatever the total says.
        total = found.items.length ? found.total : items.length;
        if (page >= last || items.length >= total) break;
      }
      depth = page;
      next = { items, total, isStale: false };
    } catch (error) {
      if (signal.aborted) return;
      const sentence = mobileErrorMessage(error, '列表加载失败');
      next = first > 1 ? { moreError: sentence } : { error: sentence };
      if (fieldsOf(error).status === 401) onSessionExpired();
    }
    change({ ...next, loading: false, loadingMore: false });
  }

  function startAnew(next: Partial<SearchState>): void {
    reading.abort();
    depth = 1;
    change({ ...nothing, ...next });
    if (getSnapshot().query) void load(1, 1);
  }

  function close(): void {
    reading.abort();
    const isStale = getSnapshot().query !== '';
    change({ isOpen: false, isStale, loading: false, loadingMore: false });
  }

  return {
    getSnapshot,
    subscribe,
    /** Reads until the returned function is called. */
    open(): () => void {
      change({ isOpen: true });
      if (getSnapshot().isStale) void load(1, depth);
      return close;
    },
    submit(typed: string): void {
      if (!isSearchUsable(getSnapshot())) return;
      const query = typed.trim();
      if (query.length < MIN_LENGTH || query.length > MAX_QUERY_LENGTH) {
        change({ advice: '请输入 2 至 80 字关键词' });
      } else {
        startAnew({ query, count: getSnapshot().count + 1 });
      }
    },
    clear: () => startAnew({ query: '' }),
    choose(tab: SearchTab): void {
      if (isSearchUsable(getSnapshot()) && tab !== getSnapshot().tab) startAnew({ tab });
    },
    refresh(): void {
      if (isSearchUsable(getSnapshot())) startAnew({ count: getSnapshot().count + 1 });
    },
    loadMore(): void {
      const { items, total, loadingMore } = getSnapshot();
      if (areResultsShown(getSnapshot()) && !loadingMore && items.length < total) {
        void load(depth + 1, depth + 1);
      }
    },
  };
}
