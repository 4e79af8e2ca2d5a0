import { useEffect, useState } from 'react';

import type { PagedListOptions } from '../../core/paging/pagedList';
import { isAccessRefusal } from '../../core/request/apiError';
import type { CourseListReturnState } from './courseListReturnState';
import { useAndroidCoursePages } from './useAndroidCoursePages';

export interface RestoredCoursePagesOptions<T> extends Pick<
  PagedListOptions<T>,
  'scopeKey' | 'identify' | 'loadPage'
> {
  returnState: Pick<CourseListReturnState, 'page' | 'savePage' | 'reset'>;
  isCurrent: () => boolean;
}

/** A list that comes back as deep as it was left: page by page, also after a refresh. */
export function useRestoredCoursePages<T>(options: RestoredCoursePagesOptions<T>) {
  const { scopeKey, identify, loadPage, returnState, isCurrent } = options;
  // Both count pages. They needn't be state, since each load ends with a redraw anyway.
  const [depth] = useState(() => ({ wanted: returnState.page(), loaded: 0 }));
  const [accessLost, setAccessLost] = useState(false);
  const [revision, setRevision] = useState(0);

  const pages = useAndroidCoursePages<T>({
    scopeKey,
    identify,
    replaceOnRefresh: true,
    retainOnRefreshError: true,
    async loadPage(page, pageSize, signal) {
      const isWanted = () => !signal.aborted && isCurrent();
      try {
        const reply = await loadPage(page, pageSize, signal);
        if (isWanted()) {
          depth.loaded = page;
          setAccessLost(false);
        }
        return reply;
      } catch (error) {
        if (isWanted() && isAccessRefusal(error)) {
          depth.wanted = 1;
          returnState.reset();
          setAccessLost(true);
        }
        throw error;
      }
    },
  });

  const { loaded, loading, loadingMore, error, hasMore, canLoadMore } = pages;
  const restoring = depth.loaded < depth.wanted && (hasMore || !loaded);
  useEffect(() => {
    if (loading || loadingMore || error || accessLost || !isCurrent()) return;
    if (restoring) pages.loadMore();
    else returnState.savePage(depth.loaded);
  });

  return {
    ...pages,
    visibleItems: accessLost ? [] : pages.visibleItems,
    moreError: canLoadMore && !accessLost ? error : '',
    restoring,
    /** What the list shows was read with the member's present rights. */
    isAccepted: loaded && !accessLost,
    /** The list is all there, and can go back to where it was scrolled. */
    isReady: loaded && !loading && !restoring && !error && !accessLost,
    /** Rises with each refresh. */
    revision,
    refresh() {
      if (!isCurrent()) return;
      if (!restoring) depth.wanted = depth.loaded;
      depth.loaded = 0;
      setRevision(revision + 1);
      pages.refresh();
    },
    loadMore() {
      if (isCurrent()) pages.loadMore();
    },
    retry() {
      if (!isCurrent()) return;
      if (!canLoadMore) setRevision(revision + 1);
      pages.retry();
    },
  };
}
