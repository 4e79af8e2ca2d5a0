import { createViewState } from '../createViewState';
import { createLatestRequest } from '../currentness/createLatestRequest';
import { mobileErrorMessage } from '../messages/mobileErrorMessage';
import { fieldsOf } from '../request/apiError';
import { checkedPage, type PagePolicy, pagesOf } from './checkedPage';
import {
  hasNextPage,
  type Identify,
  mergePageById,
  type Page,
  PAGE_SIZE,
  refreshFirstPageById,
} from './pages';

export interface PagedListOptions<T> {
  /** The list's identity: account, community or entity, and the list's name. */
  scopeKey: string;
  identify: Identify<T>;
  loadPage: (page: number, pageSize: number, signal: AbortSignal) => Promise<unknown>;
  /** Records asked for at once, and revealed at once. */
  pageSize?: number;
  /** While true nothing is requested, and running requests are abandoned. */
  paused?: boolean;
  /**
   * A refresh replaces the list instead of merging into it, which would put what is new behind the last row. It's
   * cleared first, or with 'atReply' stays until it has been read again as deep as before.
   */
  replaceOnRefresh?: boolean | 'atReply';
  /** A failed first page puts the records back that the refresh had cleared. */
  retainOnRefreshError?: boolean;
  pagePolicy?: PagePolicy;
}

export interface PagedListView<T> {
  items: readonly T[];
  visibleItems: readonly T[];
  total: number;
  loaded: boolean;
  loading: boolean;
  loadingMore: boolean;
  /** The sentence of the last failure, whose place is above the rows or at their end. */
  error: string;
  refreshError: string;
  moreError: string;
  hasMore: boolean;
}

interface Snapshot<T> {
  items: readonly T[];
  total: number;
  visibleCount: number;
  /** The last page accepted, 0 before the first. */
  page: number;
  /** A later page came back empty: the server has no more, whatever its total says. */
  ended: boolean;
}

interface State<T> extends Snapshot<T> {
  loaded: boolean;
  loading: boolean;
  loadingMore: boolean;
  error: string;
}

function emptySnapshot<T>(pageSize: number): Snapshot<T> {
  return { items: [], total: 0, visibleCount: pageSize, page: 0, ended: false };
}

/** Signed out, without permission or gone: what was shown before may not be shown again. */
function mayShowAfter(failure: unknown): boolean {
  const { status } = fieldsOf(failure);
  return status !== 401 && status !== 403 && status !== 404;
}

/** Drives one list. `view` says what is shown of it. */
export function createPagedList<T>(initial: PagedListOptions<T>) {
  let options = initial;
  const { getSnapshot, subscribe, change } = createViewState<State<T>>({
    ...emptySnapshot(initial.pageSize ?? PAGE_SIZE),
    loaded: false,
    loading: true,
    loadingMore: false,
    error: '',
  });
  let settled = '';
  let failed: 'refresh' | 'more' | null = null;
  const reading = createLatestRequest();

  const pageSize = () => options.pageSize ?? PAGE_SIZE;
  const policy = () => options.pagePolicy ?? 'exact';
  const configuration = () => JSON.stringify([options.scopeKey, pageSize(), policy()]);

  function serverHasMore(): boolean {
    const state = getSnapshot();
    if (!hasNextPage(state)) return false;
    return policy() === 'clamp' ? state.page < pagesOf(state.total, pageSize()) : !state.ended;
  }

  /** Asks for these pages one by one and hands on the outcome, unless the list has moved on meanwhile. */
  async function load(
    first: number,
    signal: AbortSignal,
    accept: (reply: Page<T>) => Partial<State<T>>,
    refuse: (failure: unknown) => Partial<State<T>>,
    last = first,
  ): Promise<void> {
    const { scopeKey } = options;
    const size = pageSize();
    const dropped = () => options.paused || options.scopeKey !== scopeKey || signal.aborted;
    let next: Partial<State<T>>;
    try {
      let items: T[] = [];
      for (let page = first; ; page += 1) {
        const answer = await options.loadPage(page, size, signal);
        if (dropped()) return;
        const reply = checkedPage(answer, page, size, options.identify, policy());
        items = mergePageById(items, reply.items, options.identify);
        if (page < last && reply.items.length > 0 && items.length < reply.total) continue;
        next = accept({ ...reply, items });
        break;
      }
    } catch (failure) {
      if (dropped()) return;
      next = refuse(failure);
    }
    change(next);
  }

  function itemsWith(old: readonly T[], reply: Page<T>): Pick<State<T>, 'items' | 'total'> {
    const items = mergePageById(old, reply.items, options.identify);
    return { items, total: policy() === 'clamp' ? reply.total : Math.max(reply.total, items.length) };
  }

  /** This page, and the old rows behind it. None if its last row is new: others would be missing there. */
  function withRowsBehind(page: Page<T>): T[] {
    const { items, visibleCount } = getSnapshot();
    const last = page.items.map(options.identify).at(-1);
    const start = items.findIndex((item) => options.identify(item) === last) + 1;
    if (start === 0 || !hasNextPage(page)) return page.items;
    const behind = items.slice(start, start + visibleCount - page.items.length);
    return refreshFirstPageById(behind, page.items, options.identify);
  }

  function loadFirstPage(replaces: boolean | 'atReply', isRestKept = false): void {
    if (options.paused) return;
    const before = getSnapshot();
    reading.begin();
    const isCleared = replaces === true;
    change({
      ...(isCleared && { loaded: false, ...emptySnapshot<T>(pageSize()) }),
      loading: true,
      loadingMore: false,
      error: '',
    });
    void load(
      1,
      reading.signal(),
      (reply) => {
        failed = null;
        const merge = !replaces && !(policy() === 'clamp' && reply.total < before.total);
        const { items, visibleCount } = getSnapshot();
        const rows = isRestKept ? withRowsBehind(reply) : reply.items;
        return {
          ...itemsWith(merge ? items : [], { ...reply, items: rows }),
          visibleCount: Math.max(visibleCount, pageSize()),
          page: reply.page + Math.floor((rows.length - reply.items.length) / pageSize()),
          ended: false,
          loaded: true,
          loading: false,
        };
      },
      (failure) => {
        failed = 'refresh';
        const isRestored = isCleared && options.retainOnRefreshError && before.items.length > 0;
        const isGone = replaces !== false && !mayShowAfter(failure);
        return {
          ...(isRestored && before),
          ...(isGone && { loaded: false, ...emptySnapshot<T>(pageSize()) }),
          loading: false,
          loadingMore: false,
          error: mobileErrorMessage(failure, '列表加载失败'),
        };
      },
      replaces === 'atReply' && !isRestKept ? Math.ceil(before.visibleCount / pageSize()) : 1,
    );
  }

  const refresh = () => loadFirstPage(options.replaceOnRefresh ?? false);

  function loadMore(): void {
    const { items, visibleCount, total, page, loading, loadingMore } = getSnapshot();
    if (options.paused || loading || loadingMore) return;
    if (visibleCount < items.length) {
      change({ visibleCount: Math.min(items.length, visibleCount + pageSize()) });
      return;
    }
    if (!serverHasMore() || reading.signal().aborted) return;
    const asked = page + 1;
    change({ loadingMore: true, error: '' });
    void load(
      asked,
      reading.signal(),
      (reply) => {
        failed = null;
        const clamp = policy() === 'clamp';
        const restart = clamp && (reply.page < asked || reply.total < total);
        const next = itemsWith(restart ? [] : getSnapshot().items, reply);
        const revealed = restart ? pageSize() : visibleCount + pageSize();
        return {
          ...next,
          visibleCount: Math.min(next.items.length, revealed),
          page: clamp ? reply.page : Math.max(asked, reply.page),
          ended: reply.items.length === 0,
          loadingMore: false,
        };
      },
      (failure) => {
        failed = 'more';
        return { loadingMore: false, error: mobileErrorMessage(failure, '更多内容加载失败') };
      },
      // After a refresh that was merged, the pages before are read again too. Alone they would bring nothing new.
      Math.max(asked, Math.floor(items.length / pageSize()) + 1),
    );
  }

  return {
    getSnapshot,
    subscribe,

    /** Takes the options as last given; `open` must follow when scope, size, pause or policy changed. */
    use(latest: PagedListOptions<T>): void {
      options = latest;
    },

    /** Reads until the returned function is called. What is there of the same list stays. */
    open(): () => void {
      reading.abort();
      if (settled !== configuration()) {
        settled = configuration();
        failed = null;
        change({ ...emptySnapshot<T>(pageSize()), loaded: false, error: '' });
      }
      if (!options.paused && !getSnapshot().loaded) {
        loadFirstPage(true);
      } else {
        if (!options.paused) reading.begin();
        change({ loading: false, loadingMore: false });
      }
      return reading.abort;
    },

    /** Shows nothing of the last scope from the moment that another one was given. */
    view(): PagedListView<T> {
      const { items, visibleCount, total, loaded, loading, loadingMore, error } = getSnapshot();
      if (settled !== configuration()) {
        const nothing = { items: [], visibleItems: [], total: 0, loaded: false, hasMore: false };
        return { ...nothing, loading, loadingMore, error: '', refreshError: '', moreError: '' };
      }
      const visibleItems = visibleCount < items.length ? items.slice(0, visibleCount) : items;
      const hasMore = visibleCount < items.length || serverHasMore();
      const [refreshError, moreError] = failed === 'more' ? ['', error] : [error, ''];
      const errors = { error, refreshError, moreError };
      return { items, visibleItems, total, loaded, loading, loadingMore, ...errors, hasMore };
    },

    refresh,
    /** Reads one page, and leaves the rows behind it as they are. */
    refreshTop: () => loadFirstPage('atReply', true),
    /** Reads one page for a member at the list's top. The later ones are read again when they come there. */
    pull(): void {
      if (options.replaceOnRefresh === 'atReply') change({ visibleCount: pageSize() });
      refresh();
    },
    loadMore,
    retry: () => (failed === 'more' ? loadMore() : refresh()),

    /** A local edit after a successful write: a record removed or changed. */
    updateItems: (transform: (items: readonly T[]) => readonly T[]): void => {
      const { items: before, total, page, loading, loadingMore } = getSnapshot();
      const items = transform(before);
      const gone = before.length - items.length;
      change({
        items,
        total: total - gone,
        // The later pages have moved up by what is gone.
        page: gone > 0 ? Math.min(page, Math.floor(items.length / pageSize())) : page,
      });
      // What was asked for before the write would undo it.
      if (loading) return refresh();
      if (!loadingMore) return;
      reading.begin();
      change({ loadingMore: false });
      loadMore();
    },
  };
}
