import { useState } from 'react';

import { useOperation } from '../../core/currentness/useOperation';
import { financialRequest } from '../../core/finance/financialRequest';
import { isConfirmed } from '../../core/isConfirmed';
import { withPageParams } from '../../core/paging/pages';
import { usePagedList } from '../../core/paging/usePagedList';
import { useIOSRouteFocus } from '../../ui/ios/routeContext';
import { postPath } from '../social/socialPost';
import {
  parseSavedPosts,
  readRemovedSave,
  type SavedEntry,
  savedPostRemovalEnabled,
  savedPostsEnabled,
} from './savedPosts';

/** The list and the removal of one session. Both start afresh whenever the member leaves or comes back. */
export function useSavedPosts(token: string) {
  const { focused } = useIOSRouteFocus();
  const { active, generation, isCurrent, busy, asking, message, askAndRun } = useOperation([focused], {
    active: focused && savedPostsEnabled(),
    sentenceFor: () => '取消结果暂未确认，请刷新收藏核对；不会自动重复操作。',
  });
  const [removedLast, setRemovedLast] = useState('');
  const list = usePagedList<SavedEntry>({
    scopeKey: JSON.stringify([generation, focused]),
    identify: ({ postId }) => postId,
    pagePolicy: 'clamp',
    replaceOnRefresh: true,
    paused: !active,
    async loadPage(page, pageSize, signal) {
      const path = withPageParams('/posts/saved/page', page, pageSize);
      const reply = await financialRequest({ token }, path, { signal, retryCount: 0 }, isCurrent);
      if (signal.aborted || !isCurrent()) throw new Error('收藏读取已取消');
      return parseSavedPosts(reply, page, pageSize);
    },
  });

  function remove(postId: string): void {
    if (!savedPostRemovalEnabled() || list.error || list.loading) return;
    void askAndRun(
      () =>
        isConfirmed(
          '取消收藏？',
          '只取消这条收藏，不删除原图文，也不影响点赞。',
          { text: '取消收藏' },
          '保留收藏',
        ),
      async (running) => {
        setRemovedLast(postId);
        const path = `${postPath(postId)}/save`;
        const options = { method: 'DELETE', signal: running.signal, retryCount: 0 };
        const reply = await financialRequest({ token }, path, options, running.isCurrent);
        if (!running.isCurrent()) return;
        readRemovedSave(reply, postId);
        list.refresh();
        return '已取消这条收藏。';
      },
    );
  }

  return {
    list,
    active,
    isCurrent,
    message,
    remove,
    occupied: busy || asking,
    removingId: busy ? removedLast : '',
  };
}
