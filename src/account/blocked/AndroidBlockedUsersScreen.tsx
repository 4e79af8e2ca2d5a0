import { useEffect, useSyncExternalStore } from 'react';
import { Text, View } from 'react-native';

import { apiRequest, notifySessionExpiredFromExternal } from '../../core/api';
import { useScoped } from '../../core/currentness/useScoped';
import { isConfirmed } from '../../core/isConfirmed';
import type { Navigate } from '../../navigation/routes';
import { useAndroidLocalBack } from '../../navigation/useAndroidLocalBack';
import { appLifecycle } from '../../platform/appLifecycle';
import { isInForeground } from '../../platform/foreground';
import { useRecordStyles } from '../../ui/useRecordStyles';
import { Button, Card, Empty, Header, Notice, Outcome, Screen } from '../../ui/widgets';
import type { BlockedUser } from './blockedUsers';
import { createAndroidBlockedUsersClient } from './createAndroidBlockedUsersClient';

export interface AndroidBlockedUsersScreenProps {
  accountId: string;
  token: string;
  navigate: Navigate;
}

/** The client of this account and session, active while the screen is there and the app in front. */
function useBlockedUsers(accountId: string, token: string) {
  const client = useScoped([accountId, token], (current) =>
    createAndroidBlockedUsersClient({
      current,
      request: (path, options) => apiRequest(path, options, token),
      expireSession: () => notifySessionExpiredFromExternal(),
    }),
  );
  const state = useSyncExternalStore(client.subscribe, client.snapshot);
  useEffect(() => {
    const follow = () => client.setActive(isInForeground());
    const stopFollowing = appLifecycle.onState(follow);
    follow();
    void client.refresh();
    return () => {
      stopFollowing();
      client.setActive(false);
    };
  }, [client]);
  return [state, client] as const;
}

export function AndroidBlockedUsersScreen({ accountId, token, navigate }: AndroidBlockedUsersScreenProps) {
  const styles = useRecordStyles();
  const [state, client] = useBlockedUsers(accountId, token);
  const { items, total, page, hasMore, loading, busyUserId, unknownUserId, message, error } = state;
  const goBack = () => navigate('settings');
  useAndroidLocalBack('settings', true, goBack);

  async function askToUnblock({ userId, nickname }: BlockedUser): Promise<void> {
    const unblocking = client.prepareUnblock(userId);
    if (!unblocking) return;
    const consequence = `解除后可再次看到 ${nickname || '该用户'} 的内容。`;
    if (await isConfirmed('解除屏蔽？', consequence, { text: '解除屏蔽' })) await unblocking.confirm();
    else unblocking.cancel();
  }

  const isWorking = loading || busyUserId !== '';
  const needsRefresh = error !== '' || unknownUserId !== '';
  const refresh = () => void client.refresh();
  const loadMore = () => void client.loadMore();
  const head = (
    <>
      <Header
        eyebrow="隐私"
        title="已屏蔽用户"
        action={<Button title="返回" variant="light" onPress={goBack} />}
      />
      {message !== '' && <Outcome>{message}</Outcome>}
    </>
  );
  return (
    <Screen
      virtualized
      keptAbove={head}
      refreshing={loading && page === 0}
      onRefresh={refresh}
      loadingMore={loading && page > 0}
      onEndReached={loadMore}
    >
      {page > 0 && !loading && !needsRefresh && total === 0 && <Empty>暂无已屏蔽用户</Empty>}
      {items.map((item) => (
        <Card key={item.userId} style={styles.spread} testID={`blocked-user-${item.userId}`}>
          <Text style={[styles.name, styles.wide]}>{item.nickname || '用户'}</Text>
          <View style={styles.buttonBeside}>
            <Button
              title={item.userId === busyUserId ? '处理中…' : '解除屏蔽'}
              variant="light"
              disabled={isWorking || unknownUserId !== ''}
              onPress={() => void askToUnblock(item)}
            />
          </View>
        </Card>
      ))}
      {error !== '' && <Notice danger>{error}</Notice>}
      {needsRefresh && <Button title="刷新名单" disabled={isWorking} onPress={refresh} />}
      {hasMore && (
        <Button title="加载更多" variant="light" disabled={isWorking || needsRefresh} onPress={loadMore} />
      )}
    </Screen>
  );
}
