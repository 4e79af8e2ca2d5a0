import { useEffect, useState } from 'react';

import { useViewState } from '../useController';
import { createPagedList, type PagedListOptions, type PagedListView } from './pagedList';

export interface PagedListResult<T> extends PagedListView<T> {
  refresh: () => void;
  refreshTop: () => void;
  pull: () => void;
  loadMore: () => void;
  /** Repeats what failed last: the next page or the first one. */
  retry: () => void;
  updateItems: (transform: (items: readonly T[]) => readonly T[]) => void;
}

/** The list behind a list screen. New functions in the options never restart it. */
export function usePagedList<T>(options: PagedListOptions<T>): PagedListResult<T> {
  const [list] = useState(() => createPagedList(options));
  useViewState(list);
  list.use(options);
  const { scopeKey, pageSize, paused = false, pagePolicy } = options;
  useEffect(() => list.open(), [list, scopeKey, pageSize, paused, pagePolicy]);
  const { refresh, refreshTop, pull, loadMore, retry, updateItems } = list;
  return { ...list.view(), refresh, refreshTop, pull, loadMore, retry, updateItems };
}
