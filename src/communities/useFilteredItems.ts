import { useEffect } from 'react';

import { PAGE_SIZE } from '../core/paging/pages';
import type { PagedListResult } from '../core/paging/usePagedList';

/** What a filter leaves of a list. Where that is little there is no end to scroll to: the list goes on by itself. */
export function useFilteredItems<T>(list: PagedListResult<T>, fits: (item: T) => boolean): T[] {
  const items = list.visibleItems.filter(fits);
  useEffect(() => {
    if (items.length < PAGE_SIZE && !list.error) list.loadMore();
  });
  return items;
}
