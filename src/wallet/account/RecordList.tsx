import type { ReactNode } from 'react';

import type { PagedListResult } from '../../core/paging/usePagedList';
import { AndroidListStatus, type AndroidListStatusProps } from '../../ui/AndroidListStatus';
import { Button } from '../../ui/widgets';

interface RecordListProps<Item> extends Pick<AndroidListStatusProps, 'name' | 'emptyMessage'> {
  list: PagedListResult<Item>;
  moreTitle: string;
  /** Draws one record. */
  children: (item: Item) => ReactNode;
}

export function RecordList<Item>({ list, name, emptyMessage, moreTitle, children }: RecordListProps<Item>) {
  const { visibleItems, total, loading, loadingMore, error, hasMore, retry, loadMore } = list;
  return (
    <>
      <AndroidListStatus
        loading={loading}
        error={error}
        count={visibleItems.length}
        total={total}
        name={name}
        unit="条"
        emptyMessage={emptyMessage}
        onRetry={retry}
      />
      {visibleItems.map(children)}
      {hasMore && <Button title={moreTitle} variant="light" disabled={loadingMore} onPress={loadMore} />}
    </>
  );
}
