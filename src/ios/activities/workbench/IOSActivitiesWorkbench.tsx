import { useState } from 'react';
import { Text } from 'react-native';

import { financialRequest } from '../../../core/finance/financialRequest';
import { withPageParams } from '../../../core/paging/pages';
import { usePagedList } from '../../../core/paging/usePagedList';
import { useOpaqueRenderKey } from '../../../navigation/useOpaqueRenderKey';
import { useIOSRouteFocus } from '../../../ui/ios/routeContext';
import { pagedScreenProps } from '../../../ui/pagedScreenProps';
import { Button, Card, Empty, Header, Notice, Screen, SpacedButton } from '../../../ui/widgets';
import { useTextStyles } from '../../useTextStyles';
import { IOSActivityEditor } from '../editor/IOSActivityEditor';
import type { ActivityContext } from '../managedActivity';
import { IOSActivityOperations } from '../operations/IOSActivityOperations';
import { statusLine } from '../statusLine';
import { activitiesPath, type ListedActivity, readActivitiesPage } from './listedActivities';

export interface IOSActivitiesWorkbenchProps {
  context: ActivityContext;
  contextVersion: string;
  onExit: () => void;
}

type WorkbenchPanel = { kind: 'create' | 'edit' | 'manage'; id: string } | null;

export function IOSActivitiesWorkbench({ context, contextVersion, onExit }: IOSActivitiesWorkbenchProps) {
  const text = useTextStyles();
  const { focused } = useIOSRouteFocus();
  const [panel, setPanel] = useState<WorkbenchPanel>(null);
  const list = usePagedList<ListedActivity>({
    // The return from a panel starts the list anew, so that it shows what was done there.
    scopeKey: String(useOpaqueRenderKey(JSON.stringify([context, contextVersion, panel]))),
    identify: ({ id }) => id,
    paused: !focused || panel !== null,
    replaceOnRefresh: true,
    pagePolicy: 'exact',
    async loadPage(page, pageSize, signal) {
      const path = withPageParams(`${activitiesPath(context.communityId)}/page`, page, pageSize);
      return readActivitiesPage(await financialRequest(context, path, { signal }));
    },
  });

  const hosted = { context, contextVersion, onExit: () => setPanel(null) };
  if (panel?.kind === 'manage') return <IOSActivityOperations {...hosted} activityId={panel.id} />;
  if (panel) return <IOSActivityEditor {...hosted} activityId={panel.id || undefined} />;

  return (
    <Screen virtualized {...pagedScreenProps(list)}>
      <Header
        eyebrow="ACTIVITY MANAGEMENT"
        title="活动经营管理"
        action={<Button title="返回" variant="light" onPress={onExit} />}
      />
      <SpacedButton title="创建完整活动" onPress={() => setPanel({ kind: 'create', id: '' })} />
      {list.refreshError !== '' && (
        <>
          <Notice>{list.refreshError}</Notice>
          <Button title="重新加载活动经营数据" variant="light" onPress={list.refresh} />
        </>
      )}
      {list.loading && <Notice>正在读取活动…</Notice>}
      {!list.loading && !list.error && list.items.length === 0 && <Empty>暂无活动，可创建草稿后再发布</Empty>}
      {list.items.map(({ id, title, ...activity }) => (
        <Card key={id}>
          <Text style={text.headline}>{title}</Text>
          <Text style={text.footnote}>{statusLine(activity, `${activity.registrationCount}人报名`)}</Text>
          <Button title={`经营 ${title}`} variant="light" onPress={() => setPanel({ kind: 'manage', id })} />
          {['draft', 'rejected'].includes(activity.status) && (
            <Button title={`编辑 ${title}`} variant="light" onPress={() => setPanel({ kind: 'edit', id })} />
          )}
        </Card>
      ))}
      {list.hasMore && !list.moreError && (
        <Button title="加载更多活动" variant="light" disabled={list.loadingMore} onPress={list.loadMore} />
      )}
    </Screen>
  );
}
