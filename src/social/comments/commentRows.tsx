import type { ReactNode } from 'react';

import { AndroidPageSummary } from '../../ui/pageChrome';
import { Button, Empty, Notice } from '../../ui/widgets';
import { CommentCard } from './CommentCard';
import type { PostComment } from './postComment';
import type { usePostComments } from './usePostComments';

/** The comments as rows of a long page, which draws each for itself. */
export function commentRows(
  comments: ReturnType<typeof usePostComments>,
  canReply: boolean,
  onReply: (comment: PostComment) => void,
): ReactNode {
  const { shown, total, loaded, loadingMore, refreshError, moreError, hasMore, loadMore } = comments;
  const names = new Map(shown.map(({ id, author }) => [id, author.nickname]));
  return (
    <>
      {loaded && shown.length === 0 && <Empty>还没有评论</Empty>}
      {refreshError !== '' && <Notice danger>{refreshError}</Notice>}
      {loaded && (
        <AndroidPageSummary>
          {`共 ${total} 条评论 · 当前显示 ${shown.length} 条 · 每批 10 条`}
        </AndroidPageSummary>
      )}
      {shown.map((comment) => (
        <CommentCard
          key={comment.id}
          comment={comment}
          answered={comment.parentCommentId ? (names.get(comment.parentCommentId) ?? null) : undefined}
          disabled={!canReply}
          onReply={onReply}
        />
      ))}
      {hasMore && !moreError && (
        <Button title="更多评论" variant="light" disabled={loadingMore} onPress={loadMore} />
      )}
    </>
  );
}
