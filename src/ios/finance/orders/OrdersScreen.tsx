import { apiRequest } from '../../../core/api';
import { readEntries } from '../../../core/paging/listReply';
import { withPageParams } from '../../../core/paging/pages';
import { usePagedList } from '../../../core/paging/usePagedList';
import { useController } from '../../../core/useController';
import type { Navigate } from '../../../navigation/routes';
import { pagedScreenProps } from '../../../ui/pagedScreenProps';
import { Button, Empty, Notice, Outcome, Screen } from '../../../ui/widgets';
import { BackHeader } from '../BackHeader';
import { AmountCard } from './AmountCard';
import { createOrdersPage } from './createOrdersPage';
import { dotted, orderKicker, readShownOrder, type ShownOrder } from './orderRecords';
import { InvoiceSection, RefundSection } from './orderSections';
import { OrderSnapshot } from './OrderSnapshot';

export interface OrdersScreenProps {
  token: string;
  navigate: Navigate;
  /** The router's way from an order to its invoice and back. This screen has its own form, and uses neither. */
  onInvoice?: (orderId: string) => void;
  initialOrderId?: string;
}

export function OrdersScreen({ token, navigate }: OrdersScreenProps) {
  const list = usePagedList<ShownOrder>({
    scopeKey: token,
    replaceOnRefresh: 'atReply',
    identify: ({ id }) => id,
    loadPage: async (page, size, signal) =>
      readEntries(
        await apiRequest(withPageParams('/orders/mine/page', page, size), { signal }, token),
        readShownOrder,
      ),
  });
  const [state, page] = useController(
    () => createOrdersPage({ token, request: apiRequest, refreshList: list.refresh }),
    [token],
  );
  const { detail: order, refundOpen } = state;

  if (order) {
    return (
      <Screen key="detail" refreshing={state.detailLoading}>
        <BackHeader eyebrow="ORDER DETAIL" title="订单详情" onBack={page.closeOrder} />
        {state.message !== '' && <Outcome>{state.message}</Outcome>}
        <OrderSnapshot order={order} />
        <Button
          title={refundOpen ? '收起退款与售后' : '退款与售后'}
          variant="light"
          onPress={() => page.edit({ refundOpen: !refundOpen })}
        />
        {refundOpen && (
          <>
            <RefundSection {...{ order, state, page }} />
            <Button title="查看退款进度与申诉" variant="light" onPress={() => navigate('refunds')} />
          </>
        )}
        <InvoiceSection {...{ order, state, page }} />
      </Screen>
    );
  }

  const refresh = () => void page.load();
  const shown = list.visibleItems;
  return (
    <Screen
      virtualized
      // The order that can't be opened can be far down the list.
      stickyHeader={state.message ? <Notice>{state.message}</Notice> : undefined}
      {...pagedScreenProps(list)}
      onRefresh={refresh}
    >
      <BackHeader eyebrow="MY ORDERS" title="我的订单" onBack={() => navigate('account')} />
      <Notice>订单记录锁定下单时的价格、费率、渠道、退款和结算规则，后台改价不会追溯历史订单。</Notice>
      {list.refreshError !== '' && <Notice danger>{list.refreshError}</Notice>}
      <Notice>{`共 ${list.total} 笔订单 · 当前显示 ${shown.length} 笔 · 每批 10 笔`}</Notice>
      {shown.length === 0 && !list.loading && <Empty>暂无订单。</Empty>}
      {shown.map((row) => (
        <AmountCard
          key={row.id}
          kicker={orderKicker(row)}
          title={row.subjectTitle}
          lines={[dotted(row.orderNo, row.createdAt)]}
          minor={row.money.paidMinor}
          onPress={() => void page.openOrder(row.id)}
        />
      ))}
      <Button title="刷新订单" variant="light" onPress={refresh} />
    </Screen>
  );
}
