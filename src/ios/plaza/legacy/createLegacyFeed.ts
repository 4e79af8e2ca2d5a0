import { createViewState } from '../../../core/createViewState';
import { userFacingError } from '../../../core/messages/userFacing';
import { mergePageById, refreshFirstPageById } from '../../../core/paging/pages';
import type { ApiRequest } from '../../../core/request/apiClient';
import { eachFilter, feedPath, type PlazaFilter } from '../../../social/plaza/plazaFilters';
import { emptyFeedPage, feedHasMore, type FeedPage, readFeedPage, submissionIdOf } from '../feedPage';

/** The simple feed. Nothing is aborted: a late reply is kept under the filter that it was asked for. */
export function createLegacyFeed(request: ApiRequest) {
  const { getSnapshot, subscribe, change } = createViewState({
    pages: eachFilter(emptyFeedPage),
    /** How many refreshes are running. */
    refreshes: 0,
    loadingMore: false,
    message: '',
  });

  async function load(token: string, filter: PlazaFilter, page: number): Promise<void> {
    const isRefresh = page === 1;
    try {
      const reply = readFeedPage(await request(feedPath(filter, page), {}, token), page);
      const { pages } = getSnapshot();
      const old = pages[filter];
      const join = isRefresh ? refreshFirstPageById : mergePageById;
      const next: FeedPage = {
        ...reply,
        items: join(old.items, reply.items, submissionIdOf),
        page: Math.max(old.page, isRefresh ? 1 : reply.page),
      };
      change({ pages: { ...pages, [filter]: next } });
    } catch (error) {
      const label = isRefresh ? '广场内容加载失败' : '更多内容加载失败';
      change({ message: userFacingError(error, label, { operation: 'read' }) });
    }
  }

  return {
    getSnapshot,
    subscribe,
    async refresh(token: string, filter: PlazaFilter): Promise<void> {
      change({ refreshes: getSnapshot().refreshes + 1, message: '' });
      await load(token, filter, 1);
      change({ refreshes: getSnapshot().refreshes - 1 });
    },
    async loadMore(token: string, filter: PlazaFilter): Promise<void> {
      const { pages, refreshes, loadingMore } = getSnapshot();
      if (refreshes > 0 || loadingMore || !feedHasMore(pages[filter])) return;
      change({ loadingMore: true });
      await load(token, filter, pages[filter].page + 1);
      change({ loadingMore: false });
    },
    say: (message: string) => change({ message }),
  };
}
