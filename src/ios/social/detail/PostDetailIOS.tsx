import { useController } from '../../../core/useController';
import type { Navigate } from '../../../navigation/routes';
import { usePostComments } from '../../../social/comments/usePostComments';
import { useIOSRouteTitle, useIOSUnsavedChanges } from '../../../ui/ios/routeContext';
import {
  Button,
  Card,
  Empty,
  Field,
  Header,
  Notice,
  Outcome,
  Screen,
  SectionTitle,
} from '../../../ui/widgets';
import { CommentEntry } from '../comments/CommentEntry';
import { readerCommentPagingEnabled } from '../comments/readerComments';
import { useIOSReaderComments } from '../comments/useIOSReaderComments';
import { createPostDetail, showsBelow } from './createPostDetail';
import { PostCard } from './PostCard';

export interface PostDetailIOSProps {
  token: string;
  postId: string;
  access: { userId: string } | null;
  navigate: Navigate;
  /** Asked after a block. With false the reader stays here. */
  onBlocked?: () => boolean;
}

export function PostDetailIOS({ token, postId, access, navigate, onBlocked }: PostDetailIOSProps) {
  const [{ post, comment, report, message }, actions] = useController(
    () => createPostDetail(token, postId),
    [token, postId],
  );
  const comments = usePostComments(token, postId);
  // This build keeps the paged reader switched off, and shows the list above instead.
  useIOSReaderComments({
    token,
    postId,
    accountId: access?.userId ?? '',
    sessionScope: '',
    enabled: false,
    active: false,
    serverPaging: readerCommentPagingEnabled(),
  });
  const [hasComment, hasReport] = [comment.trim() !== '', report.trim() !== ''];
  useIOSRouteTitle('内容详情');
  useIOSUnsavedChanges(hasComment || hasReport);

  function refresh(): void {
    void actions.refresh();
    comments.refresh();
  }

  function leaveBlocked(): void {
    if (onBlocked?.() ?? true) navigate('plaza');
  }

  const above = (
    <>
      <Header
        eyebrow="POST DETAIL"
        title={post?.title || '内容详情'}
        action={<Button title="返回" variant="light" onPress={() => navigate('plaza')} />}
      />
      {message !== '' && <Outcome inPlace={showsBelow(message)}>{message}</Outcome>}
      {post && <PostCard post={post} actions={actions} onBlocked={leaveBlocked} />}
      <SectionTitle>评论</SectionTitle>
      <Card>
        <Field
          multiline
          placeholder="写下你的评论…"
          value={comment}
          onChangeText={(text) => actions.edit('comment', text)}
        />
        <Button
          title="发表评论"
          disabled={!hasComment}
          onPress={() => void actions.sendComment(comments.refresh)}
        />
      </Card>
      {comments.shown.length === 0 && <Empty>还没有评论</Empty>}
      {comments.error !== '' && <Notice danger>{comments.error}</Notice>}
      <Notice>
        共 {comments.total} 条评论 · 当前显示 {comments.shown.length} 条 · 每批 10 条
      </Notice>
    </>
  );
  const below = (
    <>
      <SectionTitle>举报内容</SectionTitle>
      <Card>
        <Field
          multiline
          placeholder="说明举报原因和证据"
          value={report}
          onChangeText={(text) => actions.edit('report', text)}
        />
        <Button
          title="提交举报"
          variant="danger"
          disabled={!hasReport}
          onPress={() => void actions.sendReport()}
        />
      </Card>
    </>
  );

  return (
    <Screen
      virtualized
      refreshing={comments.loading}
      loadingMore={comments.loadingMore}
      onRefresh={refresh}
      onEndReached={comments.hasMore ? comments.loadMore : undefined}
      keptAbove={above}
      keptBelow={below}
    >
      {comments.shown.map((entry) => (
        <CommentEntry key={entry.id} comment={entry} />
      ))}
    </Screen>
  );
}
