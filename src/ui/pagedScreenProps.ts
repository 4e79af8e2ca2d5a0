import type { PagedListResult } from '../core/paging/usePagedList';

/** What a `Screen` that shows one paged list needs to refresh it and to read on at its end. */
export const pagedScreenProps = <Item>(list: PagedListResult<Item>) => ({
  refreshing: list.loading,
  onRefresh: list.pull,
  loadingMore: list.loadingMore,
  moreError: list.moreError,
  onEndReached: list.hasMore ? list.loadMore : undefined,
});
