import { useIOSReadScope } from '../../core/currentness/useIOSReadScope';
import {
  type FinancialGate,
  type FinancialSession,
  readFinancial,
} from '../../core/finance/financialRequest';
import { financialPage } from '../../core/finance/financialValues';
import { withPageParams } from '../../core/paging/pages';
import { usePagedList } from '../../core/paging/usePagedList';
import { Button, Empty, Notice } from '../../ui/widgets';
import type { FinancialLineItem } from './financialLineItem';
import { FinancialLines } from './FinancialLines';
import { FinancialReadStatus } from './FinancialReadStatus';
import { useFinancialFocus } from './useFinancialRead';

export interface IOSFinancialListProps {
  scope: FinancialSession;
  gate: FinancialGate;
  path: string;
  title: string;
  parse: (item: unknown) => FinancialLineItem;
  /** The path has no pages: it answers the whole list at once. */
  all?: boolean;
}

/** A section of money records, ten at a time. Another scope, path or gate begins it afresh. */
export function IOSFinancialList({ scope, gate, path, title, parse, all = false }: IOSFinancialListProps) {
  const focused = useFinancialFocus();
  const scopeKey = JSON.stringify([scope, path, gate]);
  const isCurrent = useIOSReadScope(scopeKey, focused);
  const list = usePagedList<FinancialLineItem>({
    scopeKey,
    paused: !focused,
    replaceOnRefresh: true,
    identify: ({ id }) => id,
    loadPage(page, size, signal) {
      const read = (reply: unknown) => financialPage(reply, parse, page, size, all);
      return readFinancial(
        scope,
        gate,
        all ? path : withPageParams(path, page, size),
        signal,
        read,
        isCurrent,
      );
    },
  });
  if (!focused) return null;

  const { loading, error, total, visibleItems } = list;
  const isSettled = !loading && (list.loaded || error !== '');
  return (
    <>
      <FinancialReadStatus title={title} loaded={isSettled} error={error} refresh={list.refresh} />
      {isSettled && !error && (
        <>
          <Notice>{`${all ? '本次返回' : '本次查询共'} ${total} 条，已显示 ${visibleItems.length} 条`}</Notice>
          {total === 0 && <Empty>本次查询暂无记录，不代表已开通或资金已结清。</Empty>}
          {total > 0 && list.items.length === 0 && (
            <Notice>平台尚未返回明细，请重新读取，不能据此判断没有记录。</Notice>
          )}
          {visibleItems.map((item) => (
            <FinancialLines key={item.id} title={item.title} lines={item.lines} />
          ))}
        </>
      )}
      {list.hasMore && !loading && (
        <Button title={`更多${title}`} variant="light" disabled={list.loadingMore} onPress={list.loadMore} />
      )}
    </>
  );
}
