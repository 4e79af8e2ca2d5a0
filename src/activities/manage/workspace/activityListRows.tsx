import { Text, View } from 'react-native';

import { mobileBusinessStatus } from '../../../core/messages/mobileErrorMessage';
import { Pressable } from '../../../ui/Pressable';
import { selectedState } from '../../../ui/selectedState';
import { Button, Card, ChoiceRow, Empty, Field, Notice, Pager, SectionTitle } from '../../../ui/widgets';
import { useManageStyles } from '../useManageStyles';
import type { ActivityWorkspace } from './createActivityWorkspace';
import { type ActivityFilter, activityManagementFilters, type ManagedActivity } from './managedActivities';
import { localPage, type WorkspaceState } from './workspaceState';

/** The list as rows of the page. A component would be one row, and the page would draw all of it. */
export function activityListRows(state: WorkspaceState, workspace: ActivityWorkspace) {
  const { activities, total, ready, loading, loadingMore } = state;
  const shown = localPage(state);
  const hasNext = shown.page < shown.pageCount || activities.length < total;
  return (
    <>
      <SectionTitle>{`活动与报名 · 已载入 ${activities.length} 场`}</SectionTitle>
      <Field
        accessibilityLabel="筛选已载入活动"
        placeholder="筛选已载入活动名称"
        value={state.query}
        onChangeText={workspace.setQuery}
      />
      <Filters current={state.filter} onSelect={workspace.setFilter} />
      <Notice>
        {`共 ${total} 场，已加载 ${activities.length} 场；筛选仅作用于已加载活动。第 ${shown.page}/${shown.pageCount} 页，共 ${shown.total} 场匹配。`}
      </Notice>
      {loading && <Notice>正在核对活动列表…</Notice>}
      {!loading && !ready && (
        <Button title="重新加载活动" variant="light" onPress={() => void workspace.load()} />
      )}
      {ready && shown.total === 0 && (
        <Empty>{activities.length === 0 ? '暂无已发布活动' : '已载入活动中没有匹配项'}</Empty>
      )}
      {shown.items.map((activity) => (
        <ActivityEntry
          key={activity.id}
          activity={activity}
          isLastViewed={activity.id === state.lastViewedId}
          onPress={() => workspace.select(activity.id)}
        />
      ))}
      <Pager
        name="活动"
        hasPrevious={shown.page !== 1}
        hasNext={hasNext && !loadingMore}
        disabled={!ready}
        onPrevious={workspace.previousPage}
        onNext={() => void workspace.nextPage()}
      />
    </>
  );
}

function Filters(props: { current: ActivityFilter; onSelect: (filter: ActivityFilter) => void }) {
  const { current, onSelect } = props;
  const choices = activityManagementFilters.map(([value, label]) => ({
    value,
    label: value === current ? `当前 · ${label}` : label,
  }));
  return (
    <View style={useManageStyles().spaced}>
      <ChoiceRow layout="chips" role="button" choices={choices} selected={current} onSelect={onSelect} />
    </View>
  );
}

function ActivityEntry(props: { activity: ManagedActivity; isLastViewed: boolean; onPress: () => void }) {
  const { activity, isLastViewed, onPress } = props;
  const styles = useManageStyles();
  return (
    <Pressable
      role="button"
      aria-label={`管理活动 ${activity.title}`}
      accessibilityValue={{ text: mobileBusinessStatus('activity', activity.status) }}
      {...selectedState(isLastViewed)}
      onPress={onPress}
    >
      <Card>
        <Text style={styles.title}>{`${activity.title}\u3000›`}</Text>
        <Text style={styles.note}>{mobileBusinessStatus('activity', activity.status)}</Text>
        {isLastViewed && <Text style={styles.note}>上次查看</Text>}
      </Card>
    </Pressable>
  );
}
