import { type ReactNode, useCallback, useEffect, useMemo, useState } from 'react';
import { View } from 'react-native';

import { isRecord, recordOf } from '../../core/json';
import type { AccessContext } from '../../navigation/access';
import { useAndroidPendingChanges } from '../../navigation/useAndroidPendingChanges';
import type { Navigate } from '../../navigation/routes';
import { useLatest } from '../../navigation/useLatest';
import { AndroidScrollMemoryContext } from '../../ui/scrollMemory/AndroidScrollMemoryContext';
import { Notice, Screen, SectionTitle, SkeletonRows } from '../../ui/widgets';
import { AndroidCommentKeyboardFrame } from '../comments/AndroidCommentKeyboardFrame';
import { CommentComposer } from '../comments/CommentComposer';
import { commentRows } from '../comments/commentRows';
import type { PostComment } from '../comments/postComment';
import type { AndroidReaderComments } from '../comments/reader/useAndroidReaderComments';
import { useComposerPlace } from '../comments/useComposerPlace';
import { usePostComments } from '../comments/usePostComments';
import { PaidPostAccess } from '../paid/access/PaidPostAccess';
import { AndroidPaidPostReadContext } from '../paid/paidPostReadContext';
import { canManageAndroidPost } from './canManageAndroidPost';
import { PostActions } from './PostActions';
import { PostArticle } from './PostArticle';
import { PostHeader } from './PostHeader';
import { ReportPanel } from './ReportPanel';
import { useAndroidPostLike, useAndroidSavedPost } from './useAndroidPostInteraction';
import { usePostPage } from './usePostPage';

export interface PostDetailProps {
  token: string;
  postId: string;
  navigate: Navigate;
  access: AccessContext | null;
  /** Draws the paid part of a post as the server sent it; it can have the post read again. */
  renderPaidContent?: (post: unknown, reload: () => Promise<void>) => ReactNode;
  /** Whether money may move now. */
  paidContentEnabled?: boolean;
  /** Takes the place of the page's own list of comments. */
  androidReaderComments?: AndroidReaderComments;
}

export const PostDetailScreen = PostDetailAndroid;

/** One post with all that members do to it. A new session or another post needs a new instance. */
export function PostDetailAndroid(props: PostDetailProps) {
  const {
    token,
    postId,
    navigate,
    access,
    renderPaidContent = compactPaidPart,
    androidReaderComments: reader,
  } = props;
  const like = useAndroidPostLike(token, postId);
  const save = useAndroidSavedPost(token, postId);
  const ownList = usePostComments(token, postId, reader !== undefined);
  const comments = reader ?? ownList;
  const place = useComposerPlace();
  const { page, composer, actions, state, writing } = usePostPage({
    token,
    postId,
    access,
    interactions: [save, like],
    refreshComments: (afterReply) => (afterReply && reader ? reader.refreshCurrent() : comments.refresh()),
    checkReplyTarget: reader?.checkReplyTarget,
    onReplied: place.goBack,
  });
  const { post, busy, info, loadError, isVerified } = state;
  const [report, setReport] = useState({ open: false, text: '' });
  const [isBlocked, setBlocked] = useState(false);

  useAndroidPendingChanges(
    'postDetail',
    Boolean(writing.draft.trim() || report.text.trim()),
    () => {
      composer.discard();
      setReport((now) => ({ ...now, text: '' }));
    },
    busy,
  );
  // In an effect, because the shell refuses to leave until the page has been drawn as no longer busy.
  const leave = useLatest(() => navigate('plaza'));
  useEffect(() => {
    if (isBlocked) leave.current();
  }, [isBlocked, leave]);

  const { goThere } = place;
  const reply = useCallback(
    (comment: PostComment, onPage?: number) => {
      if (composer.answer(comment, onPage)) goThere();
    },
    [composer, goThere],
  );

  const refresh = () => {
    page.reload();
    comments.refresh();
  };
  const sendReport = async () => {
    if (await actions.report(report.text)) setReport({ open: false, text: '' });
  };
  const blockAuthor = async () => {
    if (await actions.blockAuthor()) setBlocked(true);
  };
  const more = [
    { label: '举报内容', onPress: () => setReport((now) => ({ ...now, open: true })) },
    { label: '屏蔽该作者', destructive: true, onPress: () => void blockAuthor() },
  ];
  if (post && canManageAndroidPost(access, post.communityId)) {
    more.push({
      label: post.featured ? '取消精华' : '设为精华',
      onPress: () => void actions.toggleFeatured(),
    });
  }
  const shareScope = [
    token,
    postId,
    access?.userId,
    access?.contextVersion,
    access?.currentCommunity?.communityId,
    post?.communityId,
  ].join(':');
  const paidPostRead = useMemo(() => ({ verified: isVerified, revalidate: page.reload }), [isVerified, page]);
  const canReply = !busy && !writing.locked;

  function compactPaidPart(sent: unknown, reload: () => Promise<void>): ReactNode {
    if (!isRecord(recordOf(sent).paidContent)) return null;
    if (!isVerified) return <Notice>正在重新核对内容查看权限…</Notice>;
    return (
      <PaidPostAccess
        post={sent}
        token={token}
        accountId={access?.userId ?? ''}
        enabled={props.paidContentEnabled ?? false}
        onUnlocked={reload}
        onRecharge={() => navigate('diamonds')}
      />
    );
  }

  return (
    <AndroidCommentKeyboardFrame enabled={writing.open || report.open} postId={postId} scopeKey={shareScope}>
      <PostHeader info={info} loadError={loadError} onBack={() => navigate('plaza')} />
      <AndroidScrollMemoryContext.Provider value={place.offsets}>
        <Screen
          virtualized
          androidCompact
          refreshing={comments.loading}
          onRefresh={refresh}
          loadingMore={comments.loadingMore}
          moreError={reader ? '' : ownList.moreError}
          onEndReached={comments.hasMore ? comments.loadMore : undefined}
          {...place.scroll}
        >
          <View onLayout={place.onLayoutAbove}>
            {!post && !loadError && <SkeletonRows count={4} />}
            {post && (
              <PostArticle
                post={post}
                navigate={navigate}
                paidPart={
                  <AndroidPaidPostReadContext.Provider value={paidPostRead}>
                    {renderPaidContent(state.reply, page.load)}
                  </AndroidPaidPostReadContext.Provider>
                }
                actions={
                  <PostActions
                    post={post}
                    token={token}
                    like={like}
                    save={save}
                    commentCount={reader || ownList.loaded ? comments.total : undefined}
                    busy={busy}
                    shareScope={shareScope}
                    shareEnabled={!loadError}
                    more={more}
                    onComment={composer.open}
                    onMessage={page.say}
                  />
                }
              />
            )}
            <SectionTitle>评论</SectionTitle>
          </View>
          {writing.open && <CommentComposer composer={composer} state={writing} busy={busy} />}
          {reader
            ? reader.renderContent({ onReply: reply, disabled: !canReply })
            : commentRows(ownList, canReply, reply)}
        </Screen>
      </AndroidScrollMemoryContext.Provider>
      {report.open && (
        <ReportPanel
          text={report.text}
          busy={busy}
          onChange={(text) => setReport({ open: true, text })}
          onSend={() => void sendReport()}
          onClose={() => setReport((now) => ({ ...now, open: false }))}
        />
      )}
    </AndroidCommentKeyboardFrame>
  );
}
