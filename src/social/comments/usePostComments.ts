import { useMemo } from 'react';

import { apiRequest } from '../../core/api';
import { withPageParams } from '../../core/paging/pages';
import { usePagedList } from '../../core/paging/usePagedList';
import { readPostComment } from './postComment';

/** A post's comments, oldest first, as far as they are loaded. */
export function usePostComments(token: string, postId: string, paused = false) {
  const list = usePagedList<{ id: string }>({
    scopeKey: `account:${token}:post:${postId}:comments`,
    paused,
    identify: ({ id }) => id,
    loadPage: (page, pageSize, signal) => {
      const path = withPageParams(`/posts/${encodeURIComponent(postId)}/comments`, page, pageSize);
      return apiRequest(path, { signal }, token);
    },
  });
  const { visibleItems } = list;
  const shown = useMemo(
    () => visibleItems.map(readPostComment).filter((comment) => comment !== null),
    [visibleItems],
  );
  // A merge would put a new comment behind all others, even if the server lists it first.
  return { ...list, refresh: list.refreshTop, shown };
}
