import { useState } from 'react';

import { isConfirmed } from '../../../core/isConfirmed';
import { labelFor } from '../../../core/labels';
import { OpaqueRenderScope } from '../../../navigation/useOpaqueRenderKey';
import { useIOSPanelBack, useIOSUnsavedChanges } from '../../../ui/ios/routeContext';
import { Button, Empty, Field, Header, Notice, Outcome, Screen } from '../../../ui/widgets';
import { registrationStatusLabel } from '../activityLabels';
import { IOSActivityCheckinScanner } from '../checkin/IOSActivityCheckinScanner';
import { IOSActivityRecap } from '../recap/IOSActivityRecap';
import { OperationControls } from './OperationControls';
import { RegistrationCard } from './RegistrationCard';
import { type ActivityPanelProps, CHECKED_IN, useActivityOperations } from './useActivityOperations';

const FILTERS = ['all', 'confirmed', 'checked_in', 'attended', 'waitlisted', 'cancelled', 'pending_payment'];

export function IOSActivityOperations(props: ActivityPanelProps) {
  return (
    <OpaqueRenderScope identity={JSON.stringify([props.context, props.contextVersion, props.activityId])}>
      <Operations {...props} />
    </OpaqueRenderScope>
  );
}

function Operations(props: ActivityPanelProps) {
  const { context, activityId, onExit } = props;
  const operations = useActivityOperations(props);
  const { activity, list, message, pending, dirty, codes, setCode, checkIn } = operations;
  const [panel, setPanel] = useState<'recap' | 'scanner' | null>(null);
  const [search, setSearch] = useState('');
  const [filter, setFilter] = useState('all');
  const closePanel = () => setPanel(null);
  useIOSPanelBack(onExit, panel !== 'recap');
  useIOSUnsavedChanges(dirty && panel !== 'recap');

  async function leave(): Promise<void> {
    if (!dirty) return onExit();
    const yes = await isConfirmed(
      '离开活动经营？',
      '未提交的时间、地点和签到码会丢失。',
      { text: '离开' },
      '继续编辑',
    );
    if (yes && operations.isCurrent()) onExit();
  }

  if (panel === 'recap') return <IOSActivityRecap {...props} onExit={closePanel} />;

  const matches = list.items.filter(
    ({ status, attendeeName, attendeePhoneMasked }) =>
      (filter === 'all' || filter === status) &&
      `${attendeeName} ${attendeePhoneMasked}`.includes(search.trim()),
  );
  const head = (
    <>
      <Header
        eyebrow="ACTIVITY OPERATIONS"
        title="活动经营详情"
        action={
          <Button title="返回活动列表" variant="light" disabled={pending} onPress={() => void leave()} />
        }
      />
      {/* A check-in shows on its own card, and the organiser stays there for the next one. */}
      {message !== '' && <Outcome inPlace={message === CHECKED_IN}>{message}</Outcome>}
      {activity && (
        <>
          <OperationControls
            {...{ activity, operations }}
            scopeKey={`${context.accountId}:${activityId}`}
            onRecap={() => setPanel('recap')}
            onScan={() => setPanel('scanner')}
          />
          <Field
            aria-label="检索报名人员"
            placeholder="姓名或手机号尾号"
            value={search}
            onChangeText={setSearch}
          />
          <Button
            title={`报名筛选：${labelFor(registrationStatusLabel, filter, filter)}`}
            variant="light"
            onPress={() => setFilter(FILTERS[FILTERS.indexOf(filter) + 1] ?? 'all')}
          />
          <Notice>筛选仅针对已读取的报名，继续加载可查看更多。</Notice>
        </>
      )}
    </>
  );

  return (
    <>
      <Screen
        virtualized
        keptAbove={head}
        refreshing={operations.loading || list.loading}
        onRefresh={operations.refresh}
        pullable={!pending}
      >
        {activity && (
          <>
            {list.loading && !list.loaded && <Notice>正在读取报名记录…</Notice>}
            {list.error !== '' && (
              <>
                <Notice danger>报名记录读取失败，请重试或刷新列表。</Notice>
                <Button title="重试读取报名" variant="light" onPress={list.retry} />
              </>
            )}
            {list.loaded && !list.loading && !list.error && matches.length === 0 && (
              <Empty>已读取记录中暂无符合条件的报名</Empty>
            )}
            {matches.map((registration) => (
              <RegistrationCard
                key={registration.id}
                {...{ registration, setCode, checkIn }}
                code={codes[registration.id] ?? ''}
                disabled={operations.locked || list.loading || list.error !== ''}
              />
            ))}
            {list.hasMore && (
              <Button
                title="加载更多报名"
                variant="light"
                disabled={list.loading || list.loadingMore || pending}
                onPress={list.loadMore}
              />
            )}
            <Notice>取消付费报名及退款申请将单独审核；签到不会扣款，确认活动完成也不会立即结算。</Notice>
          </>
        )}
      </Screen>
      {panel === 'scanner' && (
        <IOSActivityCheckinScanner
          {...{ context, activityId }}
          onClose={closePanel}
          onDispatch={operations.onScanDispatch}
          onConfirmed={() => {
            closePanel();
            operations.onScanConfirmed();
          }}
        />
      )}
    </>
  );
}
