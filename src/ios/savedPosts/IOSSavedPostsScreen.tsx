import { Text } from 'react-native';

import type { Navigate } from '../../navigation/routes';
import { OpaqueRenderScope } from '../../navigation/useOpaqueRenderKey';
import { Pressable } from '../../ui/Pressable';
import { Button, Card, Empty, Header, Notice, Outcome, Screen } from '../../ui/widgets';
import { useTextStyles } from '../useTextStyles';
import { savedPostRemovalEnabled, savedPostsEnabled } from './savedPosts';
import { useSavedPosts } from './useSavedPosts';

export interface IOSSavedPostsScreenProps {
  token: string;
  accountId: string;
  navigate: Navigate;
}

export function IOSSavedPostsScreen({ token, accountId, navigate }: IOSSavedPostsScreenProps) {
  return (
    <OpaqueRenderScope identity={JSON.stringify([token, accountId])}>
      <SavedPosts token={token} navigate={navigate} />
    </OpaqueRenderScope>
  );
}

function SavedPosts({ token, navigate }: Omit<IOSSavedPostsScreenProps, 'accountId'>) {
  const text = useTextStyles();
  const { list, active, isCurrent, message, remove, occupied, removingId } = useSavedPosts(token);
  const { items, total, loaded, loading, loadingMore } = list;
  const failed = list.error !== '';
  const header = <Header eyebrow="SAVED CONTENT" title="我的收藏" />;
  if (!savedPostsEnabled()) {
    return (
      <Screen>
        {header}
        <Notice>收藏列表暂未开放，服务接通后可在这里查看。</Notice>
      </Screen>
    );
  }

  const canRemove = savedPostRemovalEnabled();
  return (
    <Screen
      virtualized
      keptAbove={
        <>
          {header}
          {message !== '' && <Outcome>{message}</Outcome>}
        </>
      }
      refreshing={loading}
      onRefresh={list.refresh}
      pullable={!occupied}
      loadingMore={loadingMore}
      onEndReached={() => !failed && !occupied && list.loadMore()}
    >
      {!canRemove && <Notice>取消收藏暂未开放，仍可查看已接通的收藏记录。</Notice>}
      {failed && <Notice danger>收藏列表暂不可用，请刷新重试；不会显示其他账号或旧的收藏内容。</Notice>}
      {loading && <Notice>正在读取收藏…</Notice>}
      {loaded && !loading && !failed && total === 0 && <Empty>暂无收藏</Empty>}
      {loaded && !failed && <Notice>{`已读取 ${items.length} / 共 ${total} 条收藏`}</Notice>}
      {active &&
        !failed &&
        items.map(({ postId, post }) => (
          <Card key={postId} testID="saved-post">
            {post ? (
              <Pressable
                role="button"
                aria-label={`查看收藏：${post.title}`}
                disabled={occupied}
                onPress={() => isCurrent() && navigate('postDetail', postId)}
              >
                <Text style={text.headline}>{post.title}</Text>
                <Text style={text.footnote}>{post.author.nickname}</Text>
                <Text numberOfLines={3} style={text.body}>
                  {post.body}
                </Text>
              </Pressable>
            ) : (
              <Text style={text.footnote}>内容暂不可查看</Text>
            )}
            <Button
              title={removingId === postId ? '正在取消收藏…' : '取消收藏'}
              variant="light"
              disabled={!canRemove || occupied || loading}
              onPress={() => remove(postId)}
            />
          </Card>
        ))}
      {list.hasMore && !failed && (
        <Button
          title="加载更多收藏"
          variant="light"
          disabled={loading || loadingMore || occupied}
          onPress={list.loadMore}
        />
      )}
    </Screen>
  );
}
