/*
 * Turns the state of a paged list into the blocks of one section: heading, skeleton, error with a
 * retry, empty sentence, cards and a button for more. Errors don't remove the cards, so rows
 * already read stay visible under the notice.
 */
import type { PagedListResult } from '../../core/paging/usePagedList';
import { Empty, Notice, SectionTitle, SkeletonRows, SpacedButton } from '../../ui/widgets';
import type { FinancialLineItem } from '../finance/financialLineItem';
import { FinancialLines } from '../finance/FinancialLines';
import type { OperationalKind } from '../finance/parseOperationalRead';

export const RECORD_LABELS: Record<OperationalKind, string> = {
  merchant: '商户申请状态',
  fees: '服务费账单',
  invoices: '票据记录',
  resources: '已购资源记录',
};

function emptySentence(kind: OperationalKind): string {
  if (kind === 'merchant') return '当前社群暂无商户申请资料。';
  if (kind === 'resources') return '暂无已购资源记录，不代表基础额度为零。';
  // Reached by the bills and invoices only.
  return `暂无可展示的${RECORD_LABELS[kind]}，不能据此判断是否已开通。`;
}

/** The blocks of one list. It's no component, so that a virtualised page sees each card as a row. */
export function recordSection(
  list: PagedListResult<FinancialLineItem>,
  kind: OperationalKind,
  paused: boolean,
) {
  const { loading, loaded, error } = list;
  const label = RECORD_LABELS[kind];
  // While paused, loading or failed, an empty list proves nothing, so no empty sentence is drawn
  // then.
  const isCalm = !paused && !loading && error === '';
  // An empty page isn't yet an empty list. With no items but a total of 3, the reader is told that
  // more can be loaded; the empty sentence needs a total of 0.
  const isBlank = isCalm && loaded && list.items.length === 0;
  return (
    <>
      <SectionTitle>{label}</SectionTitle>
      {(loading || (isCalm && !loaded)) && <SkeletonRows />}
      {error !== '' && (
        <>
          <Notice danger>{`${label}读取失败：${error}`}</Notice>
          <SpacedButton title={`重新读取${label}`} variant="light" disabled={paused} onPress={list.refresh} />
        </>
      )}
      {isBlank &&
        (list.total === 0 ? <Empty>{emptySentence(kind)}</Empty> : <Notice>还有记录，可以继续加载。</Notice>)}
      {list.visibleItems.map(({ id, title, lines }) => (
        <FinancialLines key={id} title={title} lines={lines} />
      ))}
      {list.hasMore && !loading && !paused && (
        <SpacedButton
          title={`更多${label}`}
          variant="light"
          disabled={list.loadingMore}
          onPress={list.loadMore}
        />
      )}
    </>
  );
}
