import { isRecord } from '../../core/json';
import { UserInputError } from '../../core/messages/inputErrors';
import { mobileErrorMessage } from '../../core/messages/mobileErrorMessage';
import { validateAndroidListPage } from '../../core/paging/listReply';
import { mergePageById } from '../../core/paging/pages';
import type { ApiRequest } from '../../core/request/apiClient';
import { createListeners } from '../../platform/listeners';
import { type PlazaItem, type PlazaSubjectType, readPlazaItem } from './plazaItem';

export const plazaFilters = ['all', 'post', 'activity', 'course'] as const;
export type PlazaFilter = 'all' | PlazaSubjectType;

export interface PlazaFilterPage {
  items: readonly PlazaItem[];
  /** The last page taken over; 0 for none yet. */
  page: number;
  total: number;
  /** Entries of the pages so far that can't be shown. */
  leftOut: number;
}

export interface PlazaFeedState {
  filter: PlazaFilter;
  pages: Record<PlazaFilter, PlazaFilterPage>;
  /** The session that the pages were loaded for. */
  owner: string | null;
  refreshing: boolean;
  loadingMore: boolean;
  message: string;
}

const PAGE_SIZE = 20;
const emptyPage: PlazaFilterPage = { items: [], page: 0, total: 0, leftOut: 0 };
const emptyPages = { all: emptyPage, post: emptyPage, activity: emptyPage, course: emptyPage };

function readPage(reply: unknown, page: number): { entries: unknown[]; total: number } {
  const list = validateAndroidListPage(reply, page);
  if (!isRecord(list) || list.page !== page || list.pageSize !== PAGE_SIZE || list.items.length > PAGE_SIZE) {
    throw new UserInputError('内容信息暂不完整，请重新加载');
  }
  return { entries: list.items, total: list.total };
}

export type PlazaFeed = ReturnType<typeof createPlazaFeed>;

/** The plaza's pages under each of its filters. At most one of its requests runs at a time. */
export function createPlazaFeed(request: ApiRequest) {
  const changes = createListeners<void>();
  let running: AbortController | null = null;
  let state: PlazaFeedState = {
    filter: 'all',
    pages: emptyPages,
    owner: null,
    refreshing: true,
    loadingMore: false,
    message: '',
  };

  function change(next: Partial<PlazaFeedState>): void {
    state = { ...state, ...next };
    changes.emit();
  }

  function stop(): void {
    running?.abort();
    running = null;
  }

  async function load(token: string, page: number): Promise<void> {
    stop();
    const own = new AbortController();
    running = own;
    const { filter } = state;
    const refreshing = page === 1;
    change({ refreshing, loadingMore: !refreshing, message: '' });

    let result: Partial<PlazaFeedState>;
    try {
      const type = filter === 'all' ? '' : `&subjectType=${filter}`;
      const path = `/plaza?page=${page}&pageSize=${PAGE_SIZE}${type}`;
      const reply = await request(path, { signal: own.signal, retryCount: 0, cache: 'no-store' }, token);
      const { entries, total } = readPage(reply, page);
      const fresh = entries.map(readPlazaItem).filter((item) => item !== null);
      const before = refreshing ? emptyPage : state.pages[filter];
      const items = mergePageById(before.items, fresh, ({ submissionId }) => submissionId);
      const leftOut = before.leftOut + entries.length - fresh.length;
      result = { pages: { ...state.pages, [filter]: { items, page, total, leftOut } } };
    } catch (error) {
      result = { message: mobileErrorMessage(error, refreshing ? '广场内容加载失败' : '更多内容加载失败') };
    }
    if (running !== own) return;
    running = null;
    change({ ...result, refreshing: false, loadingMore: false });
  }

  /** Shows the chosen filter; only one that was never loaded is asked for. */
  function show(token: string, filter: PlazaFilter): void {
    stop();
    const pages = state.owner === token ? state.pages : emptyPages;
    const isLoaded = pages[filter].page > 0;
    state = { ...state, filter, pages, owner: token };
    if (isLoaded) change({ refreshing: false, loadingMore: false, message: '' });
    else void load(token, 1);
  }

  return {
    getState: () => state,
    listen: changes.add,
    show,
    refresh: (token: string) => void load(token, 1),
    loadMore(token: string): void {
      const { items, page, total, leftOut } = state.pages[state.filter];
      if (!running && page > 0 && items.length + leftOut < total) void load(token, page + 1);
    },
    say: (message: string) => change({ message }),
    stop,
  };
}
