import { createViewState } from '../../core/createViewState';
import { createLatestRequest } from '../../core/currentness/createLatestRequest';
import { isRecord } from '../../core/json';
import { UserInputError } from '../../core/messages/inputErrors';
import { mobileErrorMessage } from '../../core/messages/mobileErrorMessage';
import { validateAndroidListPage } from '../../core/paging/listReply';
import { mergePageById } from '../../core/paging/pages';
import type { ApiRequest } from '../../core/request/apiClient';
import { eachFilter, FEED_PAGE_SIZE, feedPath, type PlazaFilter } from './plazaFilters';
import { type PlazaItem, readPlazaItem } from './plazaItem';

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
  /** The session that the pages are of. */
  owner: string;
  refreshing: boolean;
  loadingMore: boolean;
  /** Why the posts could not be loaded. */
  message: string;
  /** Why no more posts have come. */
  moreError: string;
  /** What has come of a press on a post. */
  answer: string;
}

const emptyPage: PlazaFilterPage = { items: [], page: 0, total: 0, leftOut: 0 };
const emptyPages = eachFilter(emptyPage);

function readPage(reply: unknown, page: number): { entries: unknown[]; total: number } {
  const list = validateAndroidListPage(reply, page);
  if (
    !isRecord(list) ||
    list.page !== page ||
    list.pageSize !== FEED_PAGE_SIZE ||
    list.items.length > FEED_PAGE_SIZE
  ) {
    throw new UserInputError('内容信息暂不完整，请重新加载');
  }
  return { entries: list.items, total: list.total };
}

/** Long enough to read a sentence twice. */
const ANSWER_MS = 5000;

/** The plaza's pages under each of its filters. At most one of its requests runs at a time. */
export function createPlazaFeed(request: ApiRequest) {
  const { getSnapshot, subscribe, change } = createViewState<PlazaFeedState>({
    filter: 'all',
    pages: emptyPages,
    owner: '',
    refreshing: true,
    loadingMore: false,
    message: '',
    moreError: '',
    answer: '',
  });
  const reading = createLatestRequest();
  let fading: ReturnType<typeof setTimeout> | undefined;

  async function load(page: number): Promise<void> {
    const signal = reading.begin();
    const { filter, owner } = getSnapshot();
    const refreshing = page === 1;
    change({ refreshing, loadingMore: !refreshing, message: '', moreError: '' });

    let next: Partial<PlazaFeedState>;
    try {
      const reply = await request(
        feedPath(filter, page),
        { signal, retryCount: 0, cache: 'no-store' },
        owner,
      );
      const { entries, total } = readPage(reply, page);
      // The member may have blocked an author meanwhile.
      const { pages } = getSnapshot();
      const fresh = entries.map(readPlazaItem).filter((item) => item !== null);
      const before = refreshing ? emptyPage : pages[filter];
      const items = mergePageById(before.items, fresh, ({ submissionId }) => submissionId);
      const leftOut = before.leftOut + entries.length - fresh.length;
      next = { pages: { ...pages, [filter]: { items, page, total, leftOut } } };
    } catch (error) {
      next = refreshing
        ? { message: mobileErrorMessage(error, '广场内容加载失败') }
        : { moreError: mobileErrorMessage(error, '更多内容加载失败') };
    }
    if (!signal.aborted) change({ ...next, refreshing: false, loadingMore: false });
  }

  /** Only a filter that was never loaded is asked for. */
  function show(filter: PlazaFilter): void {
    reading.abort();
    change({ filter, refreshing: false, loadingMore: false, message: '', moreError: '', answer: '' });
    if (getSnapshot().pages[filter].page === 0) void load(1);
  }

  return {
    getSnapshot,
    subscribe,
    /** Reads for this session until the returned function is called. */
    open(token: string): () => void {
      if (token !== getSnapshot().owner) change({ owner: token, pages: emptyPages });
      show(getSnapshot().filter);
      return reading.abort;
    },
    show,
    refresh: () => void load(1),
    loadMore(): void {
      const { pages, filter, refreshing, loadingMore } = getSnapshot();
      const { items, page, total, leftOut } = pages[filter];
      const isBusy = refreshing || loadingMore;
      if (!isBusy && page > 0 && items.length + leftOut < total) void load(page + 1);
    },
    /** The server hides them too from now on, so they count as entries that can't be shown. */
    dropPostsOf(authorId: string): void {
      const { pages } = getSnapshot();
      const without = ({ items, leftOut, ...page }: PlazaFilterPage): PlazaFilterPage => {
        const others = items.filter(
          ({ subjectType, publisher }) => subjectType !== 'post' || publisher.userId !== authorId,
        );
        return { ...page, items: others, leftOut: leftOut + items.length - others.length };
      };
      change({ pages: { ...pages, all: without(pages.all), post: without(pages.post) } });
    },
    /** Shows an answer for a while. */
    say(answer: string): void {
      clearTimeout(fading);
      change({ answer });
      fading = setTimeout(() => change({ answer: '' }), ANSWER_MS);
    },
  };
}
