import { useEffect } from 'react';

import { PAGE_SIZE } from '../core/paging/pages';
import type { PagedListResult } from '../core/paging/usePagedList';
import { onForeground } from '../platform/foreground';
import { useIsShown } from './SceneLayer';
import { useLookAgain } from './useLookAgain';
import { useSteadyCallback } from './useSteadyCallback';

type ReadList = Pick<PagedListResult<unknown>, 'visibleItems' | 'refresh'>;

/**
 * Reads a tab's list again whenever the member comes back to it, from another page or another app. Whoever has read on
 * keeps their place. The list needs `replaceOnRefresh: 'atReply'`.
 */
export function useFreshList({ visibleItems, refresh }: ReadList): void {
  const isShown = useIsShown();
  const look = useSteadyCallback(() => {
    if (isShown && visibleItems.length <= PAGE_SIZE) refresh();
  });
  useLookAgain(look);
  useEffect(() => onForeground(look), [look]);
}
