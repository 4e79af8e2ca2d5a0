/*
 * Shows a member's consumer invoices as a filtered, paged list, or the details of one order's
 * invoices. A selection in state decides which: tapping a row sets it, going back clears it, and a
 * starting order sets it from the outset. The filter and the refusal of access are kept beside it,
 * so they outlast a visit to the details. A lease tied to route focus guards the actions that may
 * arrive late. Once access is denied, a plain notice replaces both views.
 */
import { useState } from 'react';
import { View } from 'react-native';

import { useLease } from '../../../core/currentness/useLease';
import type { FinancialSession } from '../../../core/finance/financialRequest';
import { OpaqueRenderScope } from '../../../navigation/useOpaqueRenderKey';
import { useIOSPanelBack, useIOSRouteFocus } from '../../../ui/ios/routeContext';
import { useRecordStyles } from '../../../ui/useRecordStyles';
import { Button, ButtonRow, Notice, Screen } from '../../../ui/widgets';
import { BackHeader } from '../BackHeader';
import { FinancialLines } from '../FinancialLines';
import { FinancialReadStatus } from '../FinancialReadStatus';
import type { InvoiceRecord } from '../financialRecords';
import { isConsumerInvoice } from './customerInvoice';
import { invoiceDetails } from './invoiceDetails';
import { InvoiceDetails, type InvoiceSelection } from './OrderInvoiceDetails';
import { useIOSCustomerInvoicePages } from './list/useIOSCustomerInvoicePages';

export interface IOSCustomerInvoicesProps {
  scope: FinancialSession;
  /**
   * If given, the details of this order open at once and going back leaves the screen, without
   * passing through the list.
   */
  initialOrderId?: string;
  /**
   * Without it the button that leads to the orders isn't drawn.
   */
  onOpenOrders?: () => void;
  onExit: () => void;
  /** Whether invoice requests may be sent. */
  operationsEnabled?: boolean;
}

interface Filter {
  name: string;
  title: string;
  /**
   * Left out, the filter lets every status through.
   */
  states?: readonly InvoiceRecord['status'][];
}

const ALL: Filter = { name: 'all', title: '全部' };
/**
 * The chosen filter is compared with these objects by identity, so the state must hold one of them
 * and not a copy.
 */
const FILTERS: Filter[] = [
  ALL,
  { name: 'processing', title: '处理中', states: ['requested', 'reviewing'] },
  { name: 'issued', title: '已开具', states: ['issued'] },
  {
    name: 'adjusted',
    title: '退款红冲',
    states: ['red_adjustment_pending', 'partially_red_adjusted', 'red_adjusted'],
  },
];

export function IOSCustomerInvoices(props: IOSCustomerInvoicesProps) {
  // JSON leaves functions out, so the identity rests on the plain data of the session and the
  // starting order. A new function in the session doesn't change it.
  return (
    <OpaqueRenderScope identity={JSON.stringify([props.scope, props.initialOrderId])}>
      <Invoices {...props} />
    </OpaqueRenderScope>
  );
}

function Invoices({
  scope,
  initialOrderId,
  onOpenOrders,
  onExit,
  operationsEnabled = false,
}: IOSCustomerInvoicesProps) {
  const styles = useRecordStyles();
  const [selection, setSelection] = useState<InvoiceSelection | null>(
    initialOrderId ? { orderId: initialOrderId } : null,
  );
  const [filter, setFilter] = useState(ALL);
  // Nothing here sets it back to false, so a refusal lasts as long as this component stays
  // mounted.
  const [denied, setDenied] = useState(false);
  // Denial ends the lease as well as loss of focus, so callbacks that ask isCurrent do nothing
  // from then on.
  const lease = useLease([], { active: useIOSRouteFocus().focused && !denied });
  const pages = useIOSCustomerInvoicePages(scope, !selection);

  // True when the details were reached from the list, which is the one case where going back stays
  // on this screen.
  const leadsToList = selection !== null && !initialOrderId;
  function back(): void {
    if (!lease.isCurrent()) return;
    if (leadsToList) setSelection(null);
    else onExit();
  }
  useIOSPanelBack(back, leadsToList && !denied);

  // Comes after all the hooks, whose order must be the same in each render. The header gets onExit
  // itself, because back would do nothing: its lease has ended with the denial.
  if (denied) {
    return (
      <Screen>
        <BackHeader eyebrow="INVOICES" title="我的发票" onBack={onExit} />
        <Notice>发票查看权限已失效，请返回后重新核对。本机原申请及抬头资料已保留，不会重复提交。</Notice>
      </Screen>
    );
  }

  // Each filter and each opened invoice has its own scroll position, also apart per account and
  // session. For an order opened without an invoice id, the filter name fills the last place.
  const scrollKey = JSON.stringify([
    scope.accountId,
    scope.token,
    selection?.orderId ?? 'invoices',
    selection?.invoiceId ?? filter.name,
  ]);
  const header = (
    <>
      <BackHeader eyebrow="INVOICES" title={selection ? '消费者发票详情' : '我的发票'} onBack={back} />
      <Notice>消费者发票由原订单实际经营主体开具，不是平台服务费发票，也不是企业提现票据。</Notice>
    </>
  );

  if (selection) {
    // A refusal that arrives after the route lost focus is ignored and can't lock the screen.
    const onAuthorizationDenied = () => lease.isCurrent() && setDenied(true);
    const access = { scope, operationsEnabled, authorizationCurrent: lease.isCurrent, onAuthorizationDenied };
    // The key makes the details start afresh for another order, so an invoice chosen for one order
    // isn't looked up in the next.
    return <InvoiceDetails key={selection.orderId} {...selection} {...{ access, header, scrollKey }} />;
  }

  const { loaded, ready, hasMore } = pages;
  // The account's pages also carry invoices of other types, so the total in the notice may exceed
  // the consumer count even when everything has been read.
  const consumerInvoices = pages.items.filter(isConsumerInvoice);
  // The fallback covers a filter without states. A status that isn't listed gives false, which ??
  // leaves alone, so the row is hidden.
  const shown = consumerInvoices.filter(({ status }) => filter.states?.includes(status) ?? true);
  return (
    <Screen
      virtualized
      refreshing={pages.loading}
      onRefresh={pages.refresh}
      loadingMore={pages.loadingMore}
      onEndReached={pages.loadMore}
      scrollPositionKey={scrollKey}
      scrollPositionReady={ready}
    >
      {header}
      {onOpenOrders && (
        <Button title="从订单申请发票" variant="light" disabled={!lease.active} onPress={onOpenOrders} />
      )}
      <FinancialReadStatus
        title="消费者发票记录"
        loaded={loaded || pages.error !== ''}
        error={pages.error}
        refresh={pages.retry}
        pullToRefresh
      />
      {loaded && pages.loading && <Notice>正在重新核对已读取的发票，请稍候。</Notice>}
      <Notice>以下状态筛选仅针对已读取的消费者发票，更多记录请继续加载。</Notice>
      <View style={styles.buttonAbove}>
        <ButtonRow>
          {FILTERS.map((one) => (
            <Button
              key={one.name}
              title={one.title}
              variant={one === filter ? 'gold' : 'light'}
              onPress={() => setFilter(one)}
            />
          ))}
        </ButtonRow>
      </View>
      {loaded && (
        <Notice>{`账户发票共 ${pages.total} 张，已读取 ${pages.items.length} 张，其中消费者发票 ${consumerInvoices.length} 张；当前筛选显示 ${shown.length} 张`}</Notice>
      )}
      {ready && shown.length === 0 && (
        <Notice>
          {hasMore
            ? '已读取记录中暂无此类消费者发票，可继续加载。'
            : '当前没有符合筛选的消费者发票，可从已付款订单准备申请。'}
        </Notice>
      )}
      {shown.map((invoice) => (
        <FinancialLines key={invoice.id} title={invoice.itemName} lines={invoiceDetails(invoice)}>
          <Button
            title={`查看发票 ${invoice.invoiceRequestNo}`}
            variant="light"
            disabled={!ready}
            onPress={() =>
              invoice.orderId && setSelection({ orderId: invoice.orderId, invoiceId: invoice.id })
            }
          />
        </FinancialLines>
      ))}
      {hasMore && <Button title="显示更多发票" variant="light" disabled={!ready} onPress={pages.loadMore} />}
    </Screen>
  );
}
