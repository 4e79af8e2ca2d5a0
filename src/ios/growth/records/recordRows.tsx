/*
 * Draws paged record lists for the growth pages. A page hands its list to `rows`, directly or
 * through `historyRows`, and gets back blocks for whatever state the list is in: loading, failed,
 * empty, filled or with more to come. The scrolling props come from a separate helper, chosen by
 * whether the page holds one list or two. No state is kept here: further reads go through the
 * list's own `refresh`, `retry` and `loadMore`.
 */
import { StyleSheet, Text } from 'react-native';

import type { PagedListResult } from '../../../core/paging/usePagedList';
import type { Navigate } from '../../../navigation/routes';
import { pagedScreenProps } from '../../../ui/pagedScreenProps';
import { Button, Empty, Header, Notice, SectionTitle, SkeletonRows, SpacedButton } from '../../../ui/widgets';
import { FinancialLines } from '../../finance/FinancialLines';
import type { RecordRow } from '../../recordPage';
import { useTextStyles } from '../../useTextStyles';

type RecordList = PagedListResult<RecordRow>;

export function Footnote({ children, centred = false }: { children: string; centred?: boolean }) {
  return (
    <Text style={[useTextStyles().footnote, styles.footnote, centred && styles.centred]}>{children}</Text>
  );
}

interface RecordsHeaderProps {
  eyebrow: string;
  title: string;
  paused: boolean;
  navigate: Navigate;
}

export function RecordsHeader({ eyebrow, title, paused, navigate }: RecordsHeaderProps) {
  // `paused ||` swallows the press, so the button looks the same while paused but leads nowhere.
  const back = <Button title="返回我的" variant="light" onPress={() => paused || navigate('account')} />;
  return <Header eyebrow={eyebrow} title={title} action={back} />;
}

/** For a page of one list, which reads on at its end unless it has failed. */
export const oneListProps = (list: RecordList, paused: boolean) => ({
  ...pagedScreenProps(list),
  ...((paused || list.loading || list.error !== '') && { onEndReached: undefined }),
});

/** For a page of two lists, whose further pages come only from their buttons. */
export const twoListsProps = (...lists: RecordList[]) => ({
  refreshing: lists.some(({ loading }) => loading),
  // The lists start over together, and the spinner stays until the last of them has finished
  // loading.
  onRefresh: () => lists.forEach((list) => list.refresh()),
});

interface RowsOptions {
  /**
   * These replace the default texts as a set, without merging. `retry` goes before the label and
   * `withheld` after the total, `shown` opens the count line, and `none` is the whole sentence.
   */
  wording?: Record<'retry' | 'none' | 'withheld' | 'shown', string>;
  /**
   * Adds a button to each card; the card whose id is `chosenId` has it in gold.
   */
  review?: { chosenId: string | null; onChoose: (id: string) => void };
}

/** The blocks of one list. It's no component, so that a virtualised page sees each card as a row. */
export function rows(
  list: RecordList,
  label: string,
  paused: boolean,
  { wording, review }: RowsOptions = {},
) {
  const { loading, loaded, error, total, visibleItems } = list;
  const { retry, none, withheld, shown } = wording ?? {
    retry: '重新读取',
    none: `暂无${label}`,
    withheld: '记录，本页暂未返回内容，可继续加载。',
    shown: '',
  };
  // Blank means a finished, successful read that brought no items. The total then decides the
  // text: 0 says there are no records, while 4 says that four exist but this page returned none.
  const isBlank = !paused && loaded && !loading && error === '' && list.items.length === 0;
  // The states aren't exclusive. When a further page fails, the cards already read stay below the
  // error, and the button at the end turns into a retry for more. The skeleton also covers the
  // moment before the first read starts, but not while paused, when no read may be coming.
  return (
    <>
      {(loading || (!paused && !loaded && error === '')) && <SkeletonRows />}
      {error !== '' && (
        <>
          <Notice danger>{`${label}读取失败：${error}`}</Notice>
          <SpacedButton
            title={retry + label}
            variant="light"
            disabled={paused || loading}
            onPress={list.retry}
          />
        </>
      )}
      {isBlank && (total === 0 ? <Empty>{none}</Empty> : <Notice>{`共 ${total} 条${withheld}`}</Notice>)}
      {visibleItems.map(({ id, title, lines }) => (
        <FinancialLines key={id} title={title} lines={lines}>
          {review && (
            <Button
              title="审核此贡献"
              variant={review.chosenId === id ? 'gold' : 'light'}
              disabled={paused}
              onPress={() => review.onChoose(id)}
            />
          )}
        </FinancialLines>
      ))}
      {loaded && list.items.length > 0 && (
        <Footnote centred>{`${shown}已显示 ${visibleItems.length} / 共 ${total} 条`}</Footnote>
      )}
      {!paused && list.hasMore && !loading && (
        <SpacedButton
          title={(error === '' ? '更多' : '重试更多') + label}
          variant="light"
          disabled={list.loadingMore}
          onPress={list.loadMore}
        />
      )}
    </>
  );
}

/**
 * The label is worked into each text, so it has to read well straight after 本人 and after a count
 * such as `共 4 条`.
 */
export const historyRows = (list: RecordList, label: string, paused: boolean) => (
  <>
    <SectionTitle>{`本人${label}`}</SectionTitle>
    {rows(list, label, paused, {
      wording: {
        retry: '重新加载',
        none: `暂无本人${label}记录`,
        withheld: `${label}，本页暂未返回记录，可继续加载。`,
        shown: `${label}：`,
      },
    })}
  </>
);

const styles = StyleSheet.create({ footnote: { marginBottom: 12 }, centred: { textAlign: 'center' } });
