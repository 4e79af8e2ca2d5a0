/*
 * Shows one order, read by id through the given client, and hosts the refund and invoice panels
 * when their clients are supplied. The id is checked before anything is read, and reading also
 * waits for an active lease. The panels get clients of their own and don't depend on the order
 * card: the invoice panel is only told whether an order has been read.
 */
import { useContext } from 'react';

import { useLease } from '../../core/currentness/useLease';
import { androidDateTime } from '../../core/dateTime';
import { isUuidText } from '../../core/ids';
import { useReading } from '../../core/useReading';
import { AndroidNavigationContext } from '../../navigation/navigationContext';
import type { Navigate } from '../../navigation/routes';
import { AndroidPageSummary } from '../../ui/pageChrome';
import { Button, Card, Header, Notice, Screen } from '../../ui/widgets';
import type { ConsumerOrder } from '../../wallet/orders/consumerOrder';
import { androidOrderDetailError, androidOrderPaymentPresentation } from '../../wallet/orders/orderDetail';
import { AndroidConsumerInvoicePanel } from '../invoices/request/AndroidConsumerInvoicePanel';
import type { ConsumerInvoiceClient } from '../invoices/request/createConsumerInvoiceClient';
import { AndroidCustomerRefundPanel } from '../refunds/panel/AndroidCustomerRefundPanel';
import type { CustomerRefundClient } from '../refunds/createAndroidCustomerRefundClient';
import { CardGap, CardLine } from './CardLine';

export interface OrderReader {
  /**
   * Part of the screen's key, so it has to change whenever orders are to be read for a different
   * scope.
   */
  scopeKey: string;
  order: (orderId: string, signal?: AbortSignal) => Promise<ConsumerOrder>;
}

export interface AndroidOrderDetailScreenProps {
  orderId: string;
  client: OrderReader;
  navigate: Navigate;
  onBack: () => void;
  backLabel?: string;
  refundClient?: CustomerRefundClient;
  invoiceClient?: ConsumerInvoiceClient;
}

/**
 * A change of scope or order id gives OrderDetail a new key, and React then mounts it afresh.
 * Without the key, the order of the previous scope could stay on screen while the next one loads.
 */
export function AndroidOrderDetailScreen(props: AndroidOrderDetailScreenProps) {
  return <OrderDetail key={`${props.client.scopeKey}:${props.orderId}`} {...props} />;
}

function OrderDetail(props: AndroidOrderDetailScreenProps) {
  const {
    orderId,
    client,
    navigate,
    onBack,
    refundClient,
    invoiceClient,
    backLabel = '返回订单列表',
  } = props;
  const navigation = useContext(AndroidNavigationContext);
  const isValid = isUuidText(orderId);
  const lease = useLease([]);
  // Paused for a malformed id, so no request is made for it, and while the lease is inactive.
  const reading = useReading([lease], {
    read: (signal) => client.order(orderId, signal),
    failure: androidOrderDetailError,
    paused: !isValid || !lease.active,
  });
  const { value: order } = reading;
  // Waiting for the lease counts as loading too, so the refresh button stays disabled until a read
  // can start. An invalid id never loads and shows its fixed sentence instead.
  const loading = isValid && (reading.loading || !lease.active);
  const error = isValid ? reading.error : '订单编号无效，请返回订单列表重新查看。';

  // Inside a navigation context, leaving goes through performAction, which decides when the
  // callback runs; the callback returns true once onBack has been called. Without a context, as
  // when the screen is rendered on its own, onBack is called directly.
  function close(): void {
    if (!navigation) return onBack();
    void navigation.performAction(() => {
      onBack();
      return true;
    });
  }

  // The error, the loading line and the order card have separate conditions, so they can appear
  // together. Both panels need a valid id as well as their client, and the refund client also
  // changes the notice at the top, which otherwise says that no refund starts here.
  return (
    <Screen>
      <Header
        eyebrow="ORDER DETAILS"
        title="订单详情"
        action={<Button title={backLabel} variant="light" onPress={close} />}
      />
      <Notice>
        {refundClient
          ? '订单查询不会发起付款或更换收款方；售后需单独确认。'
          : '这里只查询原订单，不会发起支付、退款或更换收款方。'}
      </Notice>
      <Button
        title={loading ? '正在查询原订单' : '刷新原订单'}
        disabled={loading || !isValid}
        onPress={reading.reload}
      />
      <CardGap />
      {error !== '' && <Notice danger>{error}</Notice>}
      {loading && <AndroidPageSummary>正在读取原订单…</AndroidPageSummary>}
      {order && <OrderCard order={order} navigate={navigate} />}
      {isValid && refundClient && <AndroidCustomerRefundPanel client={refundClient} />}
      {isValid && invoiceClient && (
        <AndroidConsumerInvoicePanel client={invoiceClient} shown={order !== null} />
      )}
    </Screen>
  );
}

/**
 * The status, amount, method and notice come from one presentation helper, so their wording is
 * decided together for the order. A payee that is missing or has no display name shows as still to
 * be confirmed, and the link to the diamond account appears only for orders paid in diamonds.
 */
function OrderCard({ order, navigate }: { order: ConsumerOrder; navigate: Navigate }) {
  const { statusLabel, amountTitle, amount, method, notice } = androidOrderPaymentPresentation(order);
  return (
    <Card>
      <CardLine strong>{order.subjectTitle}</CardLine>
      <CardLine>订单号：{order.orderNo}</CardLine>
      <CardLine>{statusLabel}（已记录）</CardLine>
      <CardLine>创建时间：{androidDateTime(order.createdAt)}</CardLine>
      <CardLine>收款方：{order.payee?.displayName ?? '待确认'}</CardLine>
      <CardLine>
        {amountTitle}：{amount}
      </CardLine>
      <CardLine>支付方式：{method}</CardLine>
      <Notice>{notice}</Notice>
      <CardLine>此记录不代表商家已分账或银行结算到账。</CardLine>
      {order.medium === 'diamond' && (
        <Button title="查看钻石账户" variant="light" onPress={() => navigate('diamonds')} />
      )}
    </Card>
  );
}
