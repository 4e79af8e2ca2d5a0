import { createViewState } from '../../core/createViewState';
import { createLatestRequest } from '../../core/currentness/createLatestRequest';
import { UserInputError } from '../../core/messages/inputErrors';
import { mobileErrorMessage } from '../../core/messages/mobileErrorMessage';
import { hasNextPage, PAGE_SIZE } from '../../core/paging/pages';
import { isAccessRefusal } from '../../core/request/apiError';
import { ManagedContentAccessError, type ManagedContentClient } from './createManagedContentClient';
import type { ManagedContentItem, ManagedContentKind } from './managedContentPage';

interface Pages {
  items: readonly ManagedContentItem[];
  total: number;
  /** How many pages are there. */
  page: number;
}

export interface ManagedContentState extends Pages {
  loading: boolean;
  loadingMore: boolean;
  ready: boolean;
  error: string;
  accessDenied: boolean;
}

interface JourneyOptions {
  client: ManagedContentClient;
  kind: ManagedContentKind;
  /** How many pages were on show last. It outlives a stay, so that a return to the app reads as many again. */
  depth: { pages: number };
  isCurrent: () => boolean;
}

const NO_PAGES: Pages = { items: [], total: 0, page: 0 };
const IDLE = {
  ...NO_PAGES,
  loading: false,
  loadingMore: false,
  ready: false,
  error: '',
  accessDenied: false,
};

/** One list for one stay in the foreground. It shows all its pages from one reading, or nothing. */
export function createManagedContentJourney({ client, kind, depth, isCurrent }: JourneyOptions) {
  const { getSnapshot, subscribe, change } = createViewState<ManagedContentState>({
    ...IDLE,
    loading: isCurrent(),
  });
  const reading = createLatestRequest();

  async function readPages(known: Pages, upTo: number, signal: AbortSignal): Promise<Pages> {
    let { items, total, page } = known;
    await client.authorize(signal);
    do {
      const next = await client.page(kind, page + 1, PAGE_SIZE, signal);
      const ids = new Set(items.map(({ id }) => id));
      if ((page > 0 && next.total !== total) || next.items.some(({ id }) => ids.has(id))) {
        throw new UserInputError('内容列表已变化，请重新加载');
      }
      items = [...items, ...next.items];
      ({ total, page } = next);
    } while (page < upTo && items.length < total);
    await client.authorize(signal);
    return { items, total, page };
  }

  async function load(known: Pages, upTo: number): Promise<void> {
    const signal = reading.begin();
    const isValid = () => isCurrent() && !signal.aborted;
    try {
      const pages = await readPages(known, upTo, signal);
      if (!isValid()) return;
      depth.pages = pages.page;
      change({ ...IDLE, ...pages, ready: true });
    } catch (failure) {
      if (!isValid()) return;
      const accessDenied = failure instanceof ManagedContentAccessError || isAccessRefusal(failure);
      change({ ...IDLE, error: mobileErrorMessage(failure, '内容管理读取失败'), accessDenied });
    }
  }

  function refresh(): void {
    if (!isCurrent()) return;
    change({ ...IDLE, loading: true });
    void load(NO_PAGES, depth.pages);
  }

  function loadMore(): void {
    const state = getSnapshot();
    if (!isCurrent() || !state.ready || state.loadingMore || !hasNextPage(state)) return;
    change({ loadingMore: true });
    void load(state, state.page + 1);
  }

  function open(): () => void {
    refresh();
    return reading.abort;
  }

  return { getSnapshot, subscribe, open, refresh, loadMore };
}
