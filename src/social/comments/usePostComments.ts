import { useEffect, useMemo, useRef } from 'react';

import { apiRequest } from '../../core/api';
import { withPageParams } from '../../core/paging/pages';
import { usePagedList } from '../../core/paging/usePagedList';
import { readPostComment } from './postComment';

/** A post's comments, oldest first, as far as they are loaded. */
export function usePostComments(token: string, postId: string, paused = false) {
  const known = useRef(0);
  const wasOldPage = useRef(false);
  const list = usePagedList<{ id: string }>({
    scopeKey: `account:${token}:post:${postId}:comments`,
    paused,
    identify: ({ id }) => id,
    loadPage: (page, pageSize, signal) => {
      wasOldPage.current = page > 1 && page * pageSize <= known.current;
      const path = withPageParams(`/posts/${encodeURIComponent(postId)}/comments`, page, pageSize);
      return apiRequest(path, { signal }, token);
    },
  });
  const { items, visibleItems, loadingMore, hasMore, error, loadMore } = list;
  known.current = items.length;

  // A refreshed list goes through its old pages again. Whoever wants more wants the first with something new.
  useEffect(() => {
    if (wasOldPage.current && hasMore && !loadingMore && !error) loadMore();
  }, [items, hasMore, loadingMore, error, loadMore]);

  const shown = useMemo(
    () => visibleItems.map(readPostComment).filter((comment) => comment !== null),
    [visibleItems],
  );
  return { ...list, shown };
}
