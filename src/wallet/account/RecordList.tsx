import type { ReactNode } from 'react';

import type { PagedListResult } from '../../core/paging/usePagedList';
import { AndroidListStatus, type AndroidListStatusProps } from '../../ui/AndroidListStatus';
import { Button, Notice } from '../../ui/widgets';

interface RecordListProps<Item> extends Pick<AndroidListStatusProps, 'name' | 'emptyMessage'> {
  list: PagedListResult<Item>;
  moreTitle: string;
  /** Draws one record. */
  children: (item: Item) => ReactNode;
}

export function RecordList<Item>({ list, name, emptyMessage, moreTitle, children }: RecordListProps<Item>) {
  const { visibleItems, loadingMore, refreshError, moreError, hasMore, retry, loadMore } = list;
  return (
    <>
      <AndroidListStatus
        {...list}
        error={refreshError}
        count={visibleItems.length}
        name={name}
        unit="条"
        emptyMessage={emptyMessage}
        onRetry={retry}
      />
      {visibleItems.map(children)}
      {moreError !== '' && (
        <>
          <Notice danger>{moreError}</Notice>
          <Button title="重新加载" variant="light" onPress={retry} />
        </>
      )}
      {hasMore && !moreError && (
        <Button title={moreTitle} variant="light" disabled={loadingMore} onPress={loadMore} />
      )}
    </>
  );
}
