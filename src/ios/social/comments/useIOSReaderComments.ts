import { useLease } from '../../../core/currentness/useLease';
import { useController } from '../../../core/useController';
import { createCommentPager, hasLaterPage } from './createCommentPager';

export interface ReaderCommentOptions {
  token: string;
  accountId: string;
  postId: string;
  sessionScope: string;
  enabled: boolean;
  serverPaging: boolean;
  active: boolean;
}

/** A post's comments, with the fields of a paged list. Each return to the app begins at the first page. */
export function useIOSReaderComments(options: ReaderCommentOptions) {
  const { token, accountId, postId, sessionScope, enabled, serverPaging, active } = options;
  const available = enabled && Boolean(token && accountId && postId);
  const lease = useLease([token, accountId, postId, sessionScope, serverPaging], {
    active: available && active,
  });
  const [state, pager] = useController(
    () => createCommentPager({ token, postId, serverPaging, isCurrent: lease.isCurrent }),
    [lease],
  );
  const next = () => pager.turn(state, 1);
  return {
    ...state,
    available,
    serverPaging,
    visibleItems: state.items,
    loadingMore: false,
    hasMore: hasLaterPage(state),
    refresh: pager.refresh,
    previous: () => pager.turn(state, -1),
    next,
    loadMore: next,
  };
}
