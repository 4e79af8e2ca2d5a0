import { Text } from 'react-native';

import type { Navigate } from '../../navigation/routes';
import { OpaqueRenderScope } from '../../navigation/useOpaqueRenderKey';
import { Button, Card, Empty, Header, Notice, Outcome, Screen } from '../../ui/widgets';
import { useTextStyles } from '../useTextStyles';
import { useBlockedUsers } from './useBlockedUsers';

export interface IOSBlockedUsersScreenProps {
  token: string;
  navigate: Navigate;
}

export function IOSBlockedUsersScreen(props: IOSBlockedUsersScreenProps) {
  return (
    <OpaqueRenderScope identity={props.token}>
      <BlockedUsers {...props} />
    </OpaqueRenderScope>
  );
}

function BlockedUsers({ token, navigate }: IOSBlockedUsersScreenProps) {
  const text = useTextStyles();
  const { list, reload, askToUnblock, message, failed, occupied, unblockingId } = useBlockedUsers(token);
  const { loading, loadingMore, error } = list;
  const isBusy = occupied || loading || loadingMore;
  const head = (
    <>
      <Header
        eyebrow="SAFETY"
        title="已屏蔽用户"
        action={<Button title="返回" variant="light" onPress={() => navigate('settings')} />}
      />
      <Notice>在图文详情中可以举报或屏蔽作者。解除屏蔽不会撤销已提交的举报。</Notice>
      {message !== '' && <Outcome danger={failed}>{message}</Outcome>}
    </>
  );
  return (
    <Screen
      virtualized
      keptAbove={head}
      refreshing={loading}
      onRefresh={reload}
      pullable={!occupied}
      loadingMore={loadingMore}
      onEndReached={() => !occupied && !error && list.loadMore()}
    >
      {error !== '' && (
        <Card>
          <Notice danger>屏蔽名单加载失败，请重试。</Notice>
          <Button title="重新加载" disabled={occupied} onPress={reload} />
        </Card>
      )}
      {list.loaded && !loading && !error && list.total === 0 && <Empty>暂无已屏蔽用户</Empty>}
      {list.visibleItems.map((user) => (
        <Card key={user.userId} testID="blocked-user">
          <Text style={text.headline}>{user.nickname || '用户'}</Text>
          <Button
            title={unblockingId === user.userId ? '处理中…' : '解除屏蔽'}
            variant="light"
            disabled={isBusy}
            onPress={() => askToUnblock(user)}
          />
        </Card>
      ))}
      {list.hasMore && !error && (
        <Button title="加载更多" variant="light" disabled={isBusy} onPress={list.loadMore} />
      )}
    </Screen>
  );
}
