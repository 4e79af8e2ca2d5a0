import { createViewState } from '../../core/createViewState';
import { createLatestRequest } from '../../core/currentness/createLatestRequest';
import { isSafeInteger } from '../../core/json';
import { userFacingError } from '../../core/messages/userFacing';
import { mergePageById } from '../../core/paging/pages';
import { eachFilter, feedPath, type PlazaFilter } from '../../social/plaza/plazaFilters';
import type { Stay } from '../openScreenRequest';
import { emptyFeedPage, feedHasMore, type FeedPage, readAskedFeedPage, submissionIdOf } from './feedPage';

/** Asks the feed of that account to start afresh, once for each higher `sequence`. */
export interface PlazaRefreshSignal {
  accountId: string;
  sequence: number;
}

export function refreshSequenceFor(accountId: string, signal: PlazaRefreshSignal | null): number {
  return accountId !== '' && signal?.accountId === accountId && isSafeInteger(signal.sequence, 1)
    ? signal.sequence
    : 0;
}

interface SocialFeedState {
  filter: PlazaFilter;
  pages: Record<PlazaFilter, FeedPage>;
  errors: Record<PlazaFilter, string>;
  /** Only the selected filter ever has a request running. */
  phase: 'refresh' | 'more' | null;
  /** How often the feed has started afresh. */
  resets: number;
  message: string;
}

export type SocialFeed = ReturnType<typeof createSocialFeed>;

/** The pages of the full feed under each filter, and how far each was scrolled. */
export function createSocialFeed() {
  const empty = { pages: eachFilter(emptyFeedPage), errors: eachFilter(''), phase: null };
  const { getSnapshot, subscribe, change } = createViewState<SocialFeedState>({
    ...empty,
    filter: 'all',
    resets: 0,
    message: '',
  });
  const reading = createLatestRequest();
  let offsets = eachFilter(0);
  let stay: Stay | null = null;
  let highestSequence = 0;

  async function load(phase: 'refresh' | 'more'): Promise<void> {
    if (!stay?.isCurrent()) return;
    const { send, isCurrent } = stay;
    const signal = reading.begin();
    const { filter, pages, errors } = getSnapshot();
    const before = phase === 'refresh' ? emptyFeedPage : pages[filter];
    const page = before.page + 1;
    change({ phase, errors: { ...errors, [filter]: '' } });
    let next: Partial<SocialFeedState>;
    try {
      const reply = readAskedFeedPage(await send(feedPath(filter, page), { signal }), page);
      const items = mergePageById(before.items, reply.items, submissionIdOf);
      next = { pages: { ...pages, [filter]: { ...reply, items } } };
    } catch (error) {
      if (signal.aborted) return;
      next = {
        errors: { ...errors, [filter]: userFacingError(error, '广场内容加载失败', { operation: 'read' }) },
      };
    }
    if (!signal.aborted && isCurrent()) change({ ...next, phase: null });
  }

  const selectedPage = () => getSnapshot().pages[getSnapshot().filter];

  /** Ends the running request, and reads the selected filter if it has no page yet. */
  function settle(next: Partial<SocialFeedState> = {}): void {
    reading.abort();
    change({ ...next, phase: null });
    if (selectedPage().page === 0) void load('refresh');
  }

  function loadMore(): void {
    if (getSnapshot().phase === null && feedHasMore(selectedPage())) void load('more');
  }

  return {
    getSnapshot,
    subscribe,
    /** Reads during this stay, until the returned function is called. */
    open(current: Stay): () => void {
      stay = current;
      settle();
      return () => {
        stay = null;
        settle();
      };
    },
    select(filter: PlazaFilter): void {
      if (filter !== getSnapshot().filter) settle({ filter });
    },
    /** A signal that comes while the app is away is used up without effect. */
    hearRefreshSignal(sequence: number, isInForeground: boolean): void {
      if (sequence <= highestSequence) return;
      highestSequence = sequence;
      if (!isInForeground) return;
      offsets = eachFilter(0);
      settle({ ...empty, resets: getSnapshot().resets + 1 });
    },
    refresh: () => void load('refresh'),
    loadMore,
    retry: () => (feedHasMore(selectedPage()) ? loadMore() : void load('refresh')),
    offsetOf: (filter: PlazaFilter) => offsets[filter],
    rememberOffset(filter: PlazaFilter, offset: number): void {
      offsets[filter] = Math.max(0, offset);
    },
    say: (message: string) => change({ message }),
  };
}
