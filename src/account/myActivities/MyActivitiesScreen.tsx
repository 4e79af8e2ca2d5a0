import type { Navigate } from '../../navigation/routes';
import { Button, Empty, Header, Notice, Screen } from '../../ui/widgets';
import { RegistrationCard } from './RegistrationCard';
import { useMyActivities } from './useMyActivities';

export interface MyActivitiesScreenProps {
  token: string;
  navigate: Navigate;
}

/** The member's registrations. It only reads: cancelling is done on the activity's own page. */
export function MyActivitiesAndroid({ token, navigate }: MyActivitiesScreenProps) {
  const { list, visible, details, retry } = useMyActivities(token);
  const { total, loading, refreshError: error } = list;
  const shown = error ? [] : list.visibleItems;
  return (
    <Screen
      virtualized
      androidScrollKey="my-activities"
      androidScrollReady={visible}
      refreshing={loading}
      onRefresh={list.refresh}
      loadingMore={list.loadingMore}
      moreError={list.moreError}
      onEndReached={list.hasMore && !error ? list.loadMore : undefined}
    >
      <Header
        eyebrow="MY EVENTS"
        title="我的活动"
        action={<Button title="发现活动" variant="light" onPress={() => navigate('activities')} />}
      />
      {[...details.values()].some(({ state }) => state === 'failed') && (
        <Notice>部分活动详情暂不可用，其他报名不受影响。</Notice>
      )}
      {error ? (
        <Notice danger>{error}</Notice>
      ) : (
        <Notice>{`共 ${total} 条报名 · 当前显示 ${shown.length} 条 · 每批 10 条`}</Notice>
      )}
      {!error && !loading && shown.length === 0 && (
        <Empty>还没有活动，报名后可在这里查看状态和签到凭证。</Empty>
      )}
      {shown.map((registration) => (
        <RegistrationCard
          key={registration.id}
          registration={registration}
          detail={details.get(registration.activityId)}
          navigate={navigate}
          onRetry={() => retry(registration.activityId)}
        />
      ))}
    </Screen>
  );
}

export { MyActivitiesAndroid as MyActivitiesScreen };
