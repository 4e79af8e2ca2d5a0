import { useState } from 'react';
import { Text, View } from 'react-native';

import { useAndroidGestureExclusion } from '../../navigation/gestureExclusion';
import type { Navigate } from '../../navigation/routes';
import { useAndroidRootTabs } from '../../navigation/useAndroidRootTabs';
import { AndroidRootPageIntro } from '../../ui/pageChrome';
import { pagedScreenProps } from '../../ui/pagedScreenProps';
import { useRecordStyles } from '../../ui/useRecordStyles';
import { Button, Card, ChoiceRow, choicesOf, Empty, Notice, Outcome, Screen, Spoken } from '../../ui/widgets';
import { NOTIFICATION_CATEGORIES } from './notification';
import { NotificationCard } from './NotificationCard';
import { REMOVED, useNotifications } from './useNotifications';

export interface NotificationsScreenProps {
  token: string;
  navigate: Navigate;
}

const TABS = choicesOf({ all: '全部', ...NOTIFICATION_CATEGORIES });

/** The tab 动态. Its categories narrow what has been loaded, and ask the server nothing. */
export function NotificationsScreen({ token, navigate }: NotificationsScreenProps) {
  const styles = useRecordStyles();
  const keepSwipeAway = useAndroidGestureExclusion();
  const [tab, setTab] = useState('all');
  const notifications = useNotifications(token, navigate, tab !== 'all');
  const { list, offset, busyId, message, open, readAll, remove } = notifications;
  const place = TABS.findIndex(({ value }) => value === tab);
  useAndroidRootTabs('notifications', place, TABS.length, (index) => {
    setTab(TABS[index]?.value ?? tab);
    return true;
  });

  const { items, visibleItems, total, loading, refreshError: error } = list;
  const shown = visibleItems.filter(({ category }) => tab === 'all' || category === tab);
  const unread = items.filter(({ readAt }) => !readAt).length;
  const head = (
    <>
      <AndroidRootPageIntro
        title="社群消息与互动"
        actionLabel="通知偏好"
        onAction={() => navigate('notificationSettings')}
      />
      {message !== '' && <Outcome inPlace={message === REMOVED}>{message}</Outcome>}
    </>
  );
  return (
    <Screen
      virtualized
      androidCompact
      androidScrollKey={tab}
      offset={offset}
      keptAbove={head}
      {...pagedScreenProps(list)}
      // The category's rows may all stand on later pages.
      onRefresh={shown.length < visibleItems.length ? list.refresh : list.pull}
    >
      {error !== '' && <Notice danger>{error}</Notice>}
      <Card>
        <View style={styles.spread}>
          <View style={[styles.lines, styles.wide]}>
            <Text style={styles.name}>动态已同步</Text>
            <Spoken>
              <Text style={styles.meta}>
                {`共 ${total} 条 · 已加载 ${visibleItems.length} 条 · 未读 ${unread} 条`}
              </Text>
            </Spoken>
          </View>
          <View style={styles.buttonBeside}>
            <Button
              title="全部已读"
              variant="light"
              disabled={unread === 0}
              onPress={() => void readAll()}
              testID="notifications-read-all"
            />
          </View>
        </View>
      </Card>
      <ChoiceRow
        layout="scrollingChips"
        choices={TABS}
        selected={tab}
        onSelect={setTab}
        onTouchStart={keepSwipeAway}
      />
      {!loading && shown.length === 0 && <Empty>互动、审核、交易和社群通知会集中显示在这里。</Empty>}
      {shown.map((item) => (
        <NotificationCard
          key={item.id}
          item={item}
          busy={item.id === busyId}
          onOpen={() => void open(item)}
          onRemove={() => void remove(item)}
        />
      ))}
    </Screen>
  );
}

export { NotificationsScreen as NotificationsAndroid };
