import { type ReactElement, useRef, useState } from 'react';

import { usePagedList } from '../../core/paging/usePagedList';
import { AndroidListStatus } from '../../ui/AndroidListStatus';
import { Button, ChoiceRow, Notice, Screen } from '../../ui/widgets';
import type { CommunityReportsClient, HistoryKind } from './createCommunityReportsClient';
import { HistoryCard } from './HistoryCard';
import type { HistoryRecord } from './historyPage';
import { CommunityReportScopeError } from './reportErrors';
import { communityAuditFilters } from './reportFormats';

interface HistoryViewProps {
  client: CommunityReportsClient;
  header: ReactElement;
  kind: HistoryKind;
  name: string;
  memberUserId?: string;
  onAllMembers: () => void;
}

export function HistoryView({ client, header, kind, name, memberUserId, onAllMembers }: HistoryViewProps) {
  const [auditFilter, setAuditFilter] = useState('');
  const [openId, setOpenId] = useState<string | null>(null);
  const filter = kind === 'audit' ? auditFilter : (memberUserId ?? '');
  // After a page of doubtful ownership, those before it aren't trusted either.
  const isScopeDoubted = useRef(false);

  const list = usePagedList<HistoryRecord>({
    scopeKey: `${kind}:${filter}`,
    identify: ({ id }) => id,
    replaceOnRefresh: true,
    async loadPage(page, pageSize, signal) {
      try {
        const reply = await client.history(kind, filter, page, pageSize, signal);
        isScopeDoubted.current = false;
        return reply;
      } catch (failure) {
        if (failure instanceof CommunityReportScopeError && !signal.aborted) isScopeDoubted.current = true;
        throw failure;
      }
    },
  });
  const { loading, loadingMore, error } = list;
  const records = loading || error ? [] : list.visibleItems;
  const hasMore = records.length > 0 && list.hasMore;

  function chooseFilter(value: string): void {
    setAuditFilter(value);
    setOpenId(null);
  }

  return (
    <Screen
      androidCompact
      virtualized
      refreshing={loading}
      onRefresh={list.refresh}
      loadingMore={loadingMore}
      onEndReached={hasMore ? list.loadMore : undefined}
    >
      {header}
      {memberUserId !== undefined && (
        <>
          <Notice>筛选条件：所选成员；记录需核验归属后展示</Notice>
          <Button title="查看本社群全部记录" variant="light" onPress={onAllMembers} />
        </>
      )}
      {kind === 'audit' && (
        <ChoiceRow
          choices={communityAuditFilters.map(({ value, title }) => ({ value, label: title }))}
          selected={auditFilter}
          onSelect={chooseFilter}
          layout="scrollingChips"
          tone="dark"
          role="button"
        />
      )}
      <AndroidListStatus
        {...{ loading, error, name }}
        count={records.length}
        total={list.total}
        unit="条"
        emptyMessage="暂无操作记录"
        onRetry={() => (isScopeDoubted.current ? list.refresh() : list.retry())}
      />
      {records.map((record) => (
        <HistoryCard
          key={record.id}
          record={record}
          isOpen={record.id === openId}
          onToggle={() => setOpenId(record.id === openId ? null : record.id)}
        />
      ))}
      {hasMore && (
        <Button title="加载更多记录" variant="light" disabled={loadingMore} onPress={list.loadMore} />
      )}
    </Screen>
  );
}
