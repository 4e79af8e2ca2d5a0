/*
 * Connects a lease, a client and the comment controller for one post, and returns the controller's
 * state together with ready-made content. The same view can be drawn without reply actions, as
 * content, or with them, through renderContent.
 */
import { useMemo } from 'react';

import { apiRequest } from '../../../core/api';
import { useLease } from '../../../core/currentness/useLease';
import { useController } from '../../../core/useController';
import {
  createAndroidReaderCommentsClient,
  type ReaderCommentsClient,
} from './createAndroidReaderCommentsClient';
import { createReaderComments } from './createReaderComments';
import { ReaderCommentsView, type ReplyActions } from './ReaderCommentsView';

/**
 * Comments stay off unless enabled is true, even when a client is given. A given client takes the
 * place of the one built here.
 */
export interface ReaderCommentsOptions {
  accountId: string;
  token: string;
  postId: string;
  enabled?: boolean;
  client?: ReaderCommentsClient;
}

export type AndroidReaderComments = ReturnType<typeof useAndroidReaderComments>;

/** Comments in numbered pages, with the fields of a paged list, so that a post's page can take either. */
export function useAndroidReaderComments(options: ReaderCommentsOptions) {
  const { accountId, token, postId, enabled = false, client: given } = options;
  const lease = useLease([accountId, token, postId, enabled, given], { followsForeground: enabled });
  const { isCurrent } = lease;
  const client = useMemo(() => {
    if (!enabled) return null;
    return (
      given ??
      createAndroidReaderCommentsClient({ accountId, token, postId, enabled, request: apiRequest, isCurrent })
    );
  }, [accountId, token, postId, enabled, given, isCurrent]);
  // The client needs no place in this list: what it is built from is either a key of the lease or
  // comes from the lease itself.
  const [snapshot, comments] = useController(() => createReaderComments(client, lease), [lease]);
  const { refresh, refreshCurrent, checkReplyTarget, go } = comments;
  const renderContent = (actions?: ReplyActions) => (
    <ReaderCommentsView snapshot={snapshot} refresh={refresh} go={go} actions={actions} />
  );
  // The total is left undefined until a page is ready, so that the placeholder 0 is not taken for
  // a count.
  return {
    enabled,
    visibleItems: snapshot.items,
    total: snapshot.status === 'ready' ? snapshot.total : undefined,
    loading: snapshot.status === 'loading',
    loadingMore: false,
    error: snapshot.error,
    hasMore: false,
    refresh,
    // A numbered page replaces the one before it instead of growing the list, so there is nothing
    // to append.
    loadMore: () => {},
    content: renderContent(),
    renderContent,
    refreshCurrent,
    checkReplyTarget,
  };
}
