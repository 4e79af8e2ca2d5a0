/*
 * Draws one growth list as a set of rows: status, record cards, errors and the buttons for more
 * and for refresh. Pages are loaded through the read client and held by `usePagedList`, while a
 * separate flag remembers that access was refused. The flag hides records that are already loaded,
 * since a refusal also applies to what was read earlier. Cards pass their links back to the page
 * through its two optional handlers.
 */
import { type ReactNode, useState } from 'react';

import { usePagedList } from '../../core/paging/usePagedList';
import { AndroidListStatus } from '../../ui/AndroidListStatus';
import { Button, Notice, RecordCard } from '../../ui/widgets';
import { GrowthAccessError } from '../growthReadAccess';
import type { GrowthReadClient } from './createGrowthReadClient';
import { GROWTH_LISTS, type GrowthListKind } from './growthLists';
import type { ContributionDraftLink, GrowthDetailLink, GrowthRecord } from './growthRecord';

interface RecordLinks {
  onDetail?: (link: GrowthDetailLink) => void;
  onDraft?: (link: ContributionDraftLink) => void;
}

interface GrowthRecordsOptions extends RecordLinks {
  client: GrowthReadClient;
  /** With null, nothing is read or shown. */
  kind: GrowthListKind | null;
  parentId?: string;
}

/** The rows of one list. A page takes them as its own children, so that it draws only those in sight. */
export function useGrowthRecords({ client, kind, parentId, ...links }: GrowthRecordsOptions): ReactNode {
  const [isRefused, setRefused] = useState(false);
  // The scope key contains both the kind and the parent, so the codes of two batches have
  // different keys.
  const list = usePagedList<GrowthRecord>({
    scopeKey: `${kind}:${parentId ?? ''}`,
    identify: ({ id }) => id,
    paused: kind === null,
    replaceOnRefresh: true,
    async loadPage(page, pageSize, signal) {
      try {
        const records = kind && (await client.list(kind, page, pageSize, parentId, signal));
        // Cleared after a successful read alone. If a refusal is followed by a network failure,
        // the records stay hidden.
        setRefused(false);
        return records;
      } catch (failure) {
        // Other failures leave the loaded records in view. The error is thrown on in both cases,
        // so that the paged list can report it.
        if (failure instanceof GrowthAccessError) setRefused(true);
        throw failure;
      }
    },
  });
  // Stands after the hooks because React needs them called in the same order on each render, also
  // when `kind` changes between null and a list.
  if (kind === null) return null;

  const { label } = GROWTH_LISTS[kind];
  // With no records in view, the status gets a count of 0 and the list's main error. Otherwise it
  // gets the refresh error, next to records that are still shown.
  const records = isRefused ? [] : list.visibleItems;
  return (
    <>
      <AndroidListStatus
        loading={list.loading}
        error={isRefused ? list.error : list.refreshError}
        count={records.length}
        total={list.total}
        name={label}
        unit="条"
        emptyMessage={`暂无${label}`}
        onRetry={list.refresh}
      />
      {records.map((record) => (
        <GrowthRecordCard key={record.id} record={record} {...links} />
      ))}
      {!isRefused && list.moreError !== '' && <Notice danger>{list.moreError}</Notice>}
      {list.hasMore && (
        <Button title="加载更多记录" variant="light" disabled={list.loadingMore} onPress={list.loadMore} />
      )}
      <Button title="刷新记录" variant="light" onPress={list.refresh} />
    </>
  );
}

/**
 * A button needs both the link on the record and a handler from the page, so a page without
 * `onDetail` shows the same card without that button.
 */
function GrowthRecordCard({ record, onDetail, onDraft }: RecordLinks & { record: GrowthRecord }) {
  const { title, lines, detail, contributionDraft } = record;
  return (
    <RecordCard title={title} lines={lines}>
      {detail && onDetail && (
        <Button
          title={detail.kind === 'rewards' ? '查看本期奖励' : '查看本批兑换码'}
          variant="light"
          onPress={() => onDetail(detail)}
        />
      )}
      {contributionDraft && onDraft && (
        <Button title="记录本机贡献草稿" variant="light" onPress={() => onDraft(contributionDraft)} />
      )}
    </RecordCard>
  );
}
