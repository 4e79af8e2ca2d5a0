import { useEffect } from 'react';

import { PAGE_SIZE } from '../core/paging/pages';
import type { PagedListResult } from '../core/paging/usePagedList';
import { onForeground } from '../platform/foreground';
import { useIsShown } from './SceneLayer';
import { useLookAgain } from './useLookAgain';
import { useSteadyCallback } from './useSteadyCallback';

type ReadList = Pick<PagedListResult<unknown>, 'visibleItems' | 'refreshTop'>;

/** In points. */
const NEAR_TOP = 500;

/**
 * Reads a tab's list again whenever the member comes back to it, from another page or another app. Whoever has read on,
 * and is still there by the list's `offset`, keeps their place. It needs `replaceOnRefresh: 'atReply'`.
 */
export function useFreshList({ visibleItems, refreshTop }: ReadList, offset: () => number): void {
  const isShown = useIsShown();
  const look = useSteadyCallback(() => {
    if (isShown && (offset() < NEAR_TOP || visibleItems.length <= PAGE_SIZE)) refreshTop();
  });
  useLookAgain(look);
  useEffect(() => onForeground(look), [look]);
}
