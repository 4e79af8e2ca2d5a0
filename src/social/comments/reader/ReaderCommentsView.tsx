/*
 * Turns one snapshot of the numbered comment pages into an error with a retry button, a waiting
 * sentence, or the comment cards with a summary and a pager. It keeps no state: presses go out
 * through refresh, go and the reply actions, and a later snapshot brings the result.
 */
import { AndroidPageSummary } from '../../../ui/pageChrome';
import { Button, Empty, Notice, Pager } from '../../../ui/widgets';
import { CommentCard } from '../CommentCard';
import type { PostComment } from '../postComment';
import type { ReaderCommentsState } from './createReaderComments';

/**
 * The page number goes along because a reply target is later looked up on the page where it was
 * chosen.
 */
export interface ReplyActions {
  onReply: (comment: PostComment, page: number) => void;
  disabled: boolean;
}

export interface ReaderCommentsViewProps {
  snapshot: ReaderCommentsState;
  refresh: () => void;
  go: (page: number) => void;
  actions?: ReplyActions;
}

/**
 * Covers the statuses left once 'error' and 'ready' are dealt with, so a new status needs a
 * sentence here.
 */
const WAITING = {
  disabled: '评论分页暂未开放。',
  suspended: '返回页面后会重新核对评论。',
  loading: '正在加载评论…',
};

export function ReaderCommentsView({ snapshot, refresh, go, actions }: ReaderCommentsViewProps) {
  const { status, items, total, page, pageCount, error } = snapshot;
  if (status === 'error') {
    return (
      <>
        <Notice danger>{error}</Notice>
        <Button title="重新加载评论" variant="light" onPress={refresh} />
      </>
    );
  }
  if (status !== 'ready') return <Notice>{WAITING[status]}</Notice>;
  // Only this page's authors are known. A reply to a comment on another page therefore gets null
  // for its answered name, while a comment on the post itself gets undefined.
  const names = new Map(items.map(({ id, author }) => [id, author.nickname]));
  return (
    <>
      <AndroidPageSummary>
        {`第 ${page} / ${pageCount} 页 · 共 ${total} 条评论 · 本页 ${items.length} 条`}
      </AndroidPageSummary>
      {items.length === 0 && <Empty>还没有评论</Empty>}
      {items.map((comment) => (
        <CommentCard
          key={comment.id}
          comment={comment}
          pinned={comment.pinned}
          answered={comment.parentCommentId ? (names.get(comment.parentCommentId) ?? null) : undefined}
          disabled={actions?.disabled}
          onReply={actions && (() => actions.onReply(comment, page))}
        />
      ))}
      <Pager
        name="评论"
        hasPrevious={page > 1}
        hasNext={page < pageCount}
        onPrevious={() => go(page - 1)}
        onNext={() => go(page + 1)}
      />
      <Button title="刷新评论" variant="light" onPress={refresh} />
    </>
  );
}
