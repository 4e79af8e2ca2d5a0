/*
 * Shows existing refunds or invoices as cards that can be looked at but not changed. The mode and
 * the client decide between the separate paged invoice screen and the history view below. In the
 * history view one controller holds the records, the number shown, the open card and the error;
 * the view cuts the list, draws it and hands button presses back. Refund amounts and invoice
 * documents are left to child components, which get their own clients.
 */
import { yuanText } from '../../core/money';
import { useController } from '../../core/useController';
import type { AfterSalesKind } from '../../navigation/afterSalesTarget';
import type { Navigate } from '../../navigation/routes';
import { AndroidPageSummary } from '../../ui/pageChrome';
import { Button, Card, Header, Notice, Screen } from '../../ui/widgets';
import { AndroidMyInvoicesScreen } from '../invoices/AndroidMyInvoicesScreen';
import { AndroidInvoiceDocuments } from '../invoices/documents/AndroidInvoiceDocuments';
import type { InvoiceDocumentClient } from '../invoices/documents/createAndroidInvoiceDocumentClient';
import type { OrderReader } from '../orders/AndroidOrderDetailScreen';
import { CardGap, CardLine } from '../orders/CardLine';
import { createAfterSalesHistory } from './createAfterSalesHistory';
import type { AfterSalesReadClient } from './createAndroidAfterSalesReadClient';
import { InvoiceAmounts, RecordHead } from './recordLines';
import { RefundAmounts } from './RefundAmounts';

export interface AndroidAfterSalesScreenProps {
  mode: AfterSalesKind;
  client: AfterSalesReadClient;
  orderClient: Pick<OrderReader, 'order'>;
  /**
   * Without it, each invoice card shows a line saying that documents are not available yet.
   */
  documentClient?: InvoiceDocumentClient;
  navigate: Navigate;
  onBack: () => void;
  backLabel?: string;
}

const TEXTS = {
  refunds: {
    title: '退款与申诉',
    notice: '这里只查看已有申请与处理进度，申请退款和提交申诉暂未开放。',
    none: '暂无退款与申诉记录',
  },
  invoices: {
    title: '我的发票',
    notice: '这里只查看已有发票和退款后的票据调整，申请开票暂未开放。',
    none: '暂无消费发票',
  },
};

export function AndroidAfterSalesScreen(props: AndroidAfterSalesScreenProps) {
  // The paged screen receives the props as they came; the default back label is applied only in
  // History.
  if (props.mode === 'invoices' && props.client.invoicePaginationEnabled)
    return <AndroidMyInvoicesScreen {...props} />;
  // The mode belongs in the key because the controller below lists only the client as a
  // dependency. Switching between refunds and invoices remounts the view and so builds a
  // controller for the new mode.
  return <History key={`${props.client.scopeKey}:${props.mode}`} {...props} />;
}

function History(props: AndroidAfterSalesScreenProps) {
  const { mode, client, orderClient, documentClient, navigate, onBack, backLabel = '返回我的订单' } = props;
  const [{ items, total, visible, openId, busy, error }, history] = useController(
    () => createAfterSalesHistory(client, mode),
    [client],
  );
  // With 25 records loaded, `visible` at 10 and a total of 30, ten cards appear, the summary reads
  // 10 / 30 and the button for more stays.
  const shown = items.slice(0, visible);
  const { title, notice, none } = TEXTS[mode];

  // An error takes one of two places: above the list when nothing is loaded, or below the kept
  // records with a hint that they may be out of date. The text for an empty list needs a finished
  // read without error, so a failure never looks like having no records.
  return (
    <Screen virtualized>
      <Header
        eyebrow="AFTER SALES"
        title={title}
        action={<Button title={backLabel} variant="light" onPress={onBack} />}
      />
      <Notice>{notice}</Notice>
      <Button title={busy ? '正在加载记录' : '刷新记录'} disabled={busy} onPress={history.refresh} />
      <CardGap />
      {error !== '' && items.length === 0 && <Notice danger>{error}</Notice>}
      {!busy && !error && total === 0 && <AndroidPageSummary>{none}</AndroidPageSummary>}
      {shown.map((record) => {
        const { id, orderId } = record;
        // `openId` holds a single id, so at most one card has its refund amounts open, and
        // RefundAmounts is mounted only for that card. A record without an order gets no button to
        // it.
        return (
          <Card key={id}>
            <RecordHead record={record} />
            {mode === 'invoices' ? (
              <>
                <InvoiceAmounts record={record} />
                {record.adjustments.map((adjustment) => (
                  <CardLine key={adjustment.id}>
                    {adjustment.statusLabel}：{yuanText(adjustment.amountMinor)}
                  </CardLine>
                ))}
                {documentClient ? (
                  <AndroidInvoiceDocuments
                    record={record}
                    client={documentClient}
                    onAccessDenied={history.deny}
                  />
                ) : (
                  <CardLine>电子票据查看与下载暂未接入。</CardLine>
                )}
              </>
            ) : (
              <>
                <Button
                  title={openId === id ? '收起退款金额' : '查看退款金额'}
                  variant="light"
                  onPress={() => history.toggleAmounts(id)}
                />
                {openId === id && <RefundAmounts record={record} client={orderClient} />}
              </>
            )}
            {orderId !== null && (
              <Button title="查看原订单" variant="light" onPress={() => navigate('orders', orderId)} />
            )}
          </Card>
        );
      })}
      {!busy && total > 0 && (
        <AndroidPageSummary>{`已显示 ${shown.length} / ${total} 条`}</AndroidPageSummary>
      )}
      {error !== '' && items.length > 0 && (
        <Notice danger>{`${error} 当前仅保留已加载记录，请刷新核对最新进度。`}</Notice>
      )}
      {shown.length < total && (
        <Button title="加载更多记录" variant="light" disabled={busy} onPress={history.loadMore} />
      )}
    </Screen>
  );
}
