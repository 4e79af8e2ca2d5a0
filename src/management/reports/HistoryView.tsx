/*
 * Shows a paged list of member events or audit entries, with a row of filters for the audit. The
 * filter in force goes into both the list's scope key and the request, and the outcome of each
 * load decides whether records already held may still be shown. At most one card is open, tracked
 * by record id.
 */
import { type ReactElement, useState } from 'react';

import { UserInputError } from '../../core/messages/inputErrors';
import { usePagedList } from '../../core/paging/usePagedList';
import { isAccessRefusal } from '../../core/request/apiError';
import { AndroidListStatus } from '../../ui/AndroidListStatus';
import { Button, ChoiceRow, Notice, Screen } from '../../ui/widgets';
import type { CommunityReportsClient, HistoryKind } from './createCommunityReportsClient';
import { HistoryCard } from './HistoryCard';
import type { HistoryRecord } from './historyPage';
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
  // The audit follows the chip chosen here and the member log follows the id passed in. An empty
  // string sends no filter.
  const filter = kind === 'audit' ? auditFilter : (memberUserId ?? '');
  // After a refusal or a page of doubtful ownership, the records before it aren't shown either.
  const [isDoubted, setDoubted] = useState(false);

  // The key changes with the kind and the filter, for example to `audit:community.plan`, so that
  // pages loaded under different filters aren't taken for one list.
  const list = usePagedList<HistoryRecord>({
    scopeKey: `${kind}:${filter}`,
    identify: ({ id }) => id,
    replaceOnRefresh: true,
    async loadPage(page, pageSize, signal) {
      try {
        const reply = await client.history(kind, filter, page, pageSize, signal);
        setDoubted(false);
        return reply;
      } catch (failure) {
        // An aborted load says nothing about the records, so it leaves the flag alone. The page
        // readers throw `UserInputError` or a subclass of it when a reply doesn't fit the query,
        // which is why that class raises doubt. The failure is thrown on so that the list hook
        // sees it too.
        if (!signal.aborted) setDoubted(failure instanceof UserInputError || isAccessRefusal(failure));
        throw failure;
      }
    },
  });
  const { loading, loadingMore } = list;
  // Whichever error applies empties `records` below, and with it the count and the offer of a
  // further page.
  const error = isDoubted ? list.error : list.refreshError;
  const records = loading || error ? [] : list.visibleItems;
  const hasMore = records.length > 0 && list.hasMore;

  // Closes the open card as well, because the same record may turn up under the new filter and
  // would otherwise appear unfolded.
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
      moreError={error ? '' : list.moreError}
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
        onRetry={list.refresh}
      />
      {records.map((record) => (
        <HistoryCard
          key={record.id}
          record={record}
          isOpen={record.id === openId}
          onToggle={() => setOpenId(record.id === openId ? null : record.id)}
        />
      ))}
      {hasMore && !list.moreError && (
        <Button title="加载更多记录" variant="light" disabled={loadingMore} onPress={list.loadMore} />
      )}
    </Screen>
  );
}
