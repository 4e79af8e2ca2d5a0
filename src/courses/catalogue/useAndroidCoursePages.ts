import { useState } from 'react';

import { mobileErrorMessage } from '../../core/messages/mobileErrorMessage';
import type { PagedListOptions } from '../../core/paging/pagedList';
import { type PagedListResult, usePagedList } from '../../core/paging/usePagedList';

export interface CoursePages<T> extends PagedListResult<T> {
  /** False while the first page is on its way, and when it was the last to fail: nothing can follow it then. */
  canLoadMore: boolean;
}

/** A paged list in which a later page that failed is asked for again by itself. */
export function useAndroidCoursePages<T>(options: PagedListOptions<T>): CoursePages<T> {
  const [watch] = useState(createPageWatch);
  const list = usePagedList({ ...options, loadPage: watch.over(options.loadPage) });
  const { page: failedPage = 0, message: error = '' } = watch.failure() ?? {};
  return {
    ...list,
    error,
    canLoadMore: !list.loading && failedPage !== 1,
    loadMore() {
      if (!watch.isFirstPending() && watch.failure()?.page !== 1) list.loadMore();
    },
    retry() {
      if (watch.isFirstPending()) return;
      if ((watch.failure()?.page ?? 0) > 1) list.loadMore();
      else list.refresh();
    },
  };
}

/** Knows which page failed last. The list redraws after each load, so nothing here has to. */
function createPageWatch() {
  let first: AbortSignal | null = null;
  let failure: { page: number; message: string } | null = null;
  return {
    failure: () => failure,
    isFirstPending: () => first !== null && !first.aborted,
    over:
      (loadPage: PagedListOptions<never>['loadPage']): typeof loadPage =>
      async (page, pageSize, signal) => {
        if (page === 1) first = signal;
        try {
          const reply = await loadPage(page, pageSize, signal);
          if (!signal.aborted) failure = null;
          return reply;
        } catch (error) {
          if (!signal.aborted) failure = { page, message: mobileErrorMessage(error, '课程列表加载失败') };
          throw error;
        } finally {
          if (first === signal && page === 1) first = null;
        }
      },
  };
}
