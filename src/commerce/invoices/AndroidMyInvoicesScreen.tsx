import { useEffect, useState } from 'react';

import { useScoped } from '../../core/currentness/useScoped';
import { useViewState } from '../../core/useController';
import type { Navigate } from '../../navigation/routes';
import { useAndroidLocalBack } from '../../navigation/useAndroidLocalBack';
import { useLatest } from '../../navigation/useLatest';
import { appLifecycle } from '../../platform/appLifecycle';
import { isInForeground } from '../../platform/foreground';
import { AndroidPageSummary } from '../../ui/pageChrome';
import {
  AndroidScrollMemoryContext,
  type ScrollOffsets,
} from '../../ui/scrollMemory/AndroidScrollMemoryContext';
import { Button, Card, Header, Notice, Screen } from '../../ui/widgets';
import type { AfterSalesReadClient } from '../afterSales/createAndroidAfterSalesReadClient';
import { InvoiceAmounts, RecordHead } from '../afterSales/recordLines';
import { AndroidOrderDetailScreen, type OrderReader } from '../orders/AndroidOrderDetailScreen';
import { CardGap } from '../orders/CardLine';
import { createAndroidMyInvoicesPager, hasMoreInvoices } from './createAndroidMyInvoicesPager';
import { AndroidInvoiceDocuments } from './documents/AndroidInvoiceDocuments';
import type { InvoiceDocumentClient } from './documents/createAndroidInvoiceDocumentClient';

export interface AndroidMyInvoicesScreenProps {
  client: Pick<AfterSalesReadClient, 'invoicePaginationEnabled' | 'invoicePage' | 'isCurrent' | 'scopeKey'>;
  orderClient: Pick<OrderReader, 'order'>;
  documentClient?: InvoiceDocumentClient;
  navigate: Navigate;
  onBack: () => void;
  backLabel?: string;
}

export function AndroidMyInvoicesScreen(props: AndroidMyInvoicesScreenProps) {
  if (!props.client.invoicePaginationEnabled) return <Notice>暂时无法读取发票记录，请稍后重试</Notice>;
  return <MyInvoices key={props.client.scopeKey} {...props} />;
}

/** The pager, which rests while an order is open and while the app is away for anything but a save. */
function useInvoicesPager({ client, documentClient }: AndroidMyInvoicesScreenProps, isCovered: boolean) {
  const pager = useScoped([client], () =>
    createAndroidMyInvoicesPager({ page: client.invoicePage, isCurrent: client.isCurrent }),
  );
  const covered = useLatest(isCovered);
  useEffect(() => {
    let isAway = !isInForeground();
    if (isAway || covered.current) pager.suspend();
    else void pager.resume();
    const stopListening = appLifecycle.onState((state) => {
      if (state === 'active') {
        if (isAway && !covered.current) void pager.resume();
        isAway = false;
      } else if (!documentClient?.native?.isSelecting()) {
        isAway = true;
        pager.suspend();
      }
    });
    return () => {
      stopListening();
      pager.retire();
    };
  }, [pager, documentClient, covered]);
  return pager;
}

function MyInvoices(props: AndroidMyInvoicesScreenProps) {
  const { client, orderClient, documentClient, navigate, onBack, backLabel = '返回我的订单' } = props;
  const [openOrderId, setOpenOrderId] = useState<string | null>(null);
  const [offsets] = useState<ScrollOffsets>(() => new Map());
  const pager = useInvoicesPager(props, openOrderId !== null);
  const snapshot = useViewState(pager);
  const { items, total, page, pageCount, status, error } = snapshot;
  const isResting = status === 'suspended' || !client.isCurrent();
  const isReady = status === 'ready' && !isResting;

  function openOrder(orderId: string): void {
    pager.suspend();
    setOpenOrderId(orderId);
  }
  function closeOrder(): void {
    setOpenOrderId(null);
    if (isInForeground()) void pager.resume();
  }
  useAndroidLocalBack('orders', openOrderId !== null, closeOrder);

  if (openOrderId !== null) {
    return (
      <AndroidOrderDetailScreen
        orderId={openOrderId}
        client={{ order: orderClient.order, scopeKey: client.scopeKey }}
        navigate={navigate}
        onBack={closeOrder}
        backLabel="返回我的发票"
      />
    );
  }

  const trouble = error !== '' && (
    <>
      <Notice danger>{error}</Notice>
      <Button title="重新加载发票" variant="light" onPress={() => void pager.refresh()} />
      <CardGap />
    </>
  );
  const head = (
    <>
      <Header
        eyebrow="INVOICES"
        title="我的发票"
        action={<Button title={backLabel} variant="light" onPress={onBack} />}
      />
      <Notice>仅查看当前账号申请的发票，申请开票暂未开放。</Notice>
      {trouble}
    </>
  );
  const cards = items.map((record) => {
    const { id, orderId } = record;
    return (
      <Card key={id} testID={`invoice-${id}`}>
        <RecordHead record={record} />
        <InvoiceAmounts record={record} />
        {documentClient && (
          <AndroidInvoiceDocuments
            record={record}
            client={documentClient}
            ready={isReady}
            onAccessDenied={pager.deny}
          />
        )}
        {orderId !== null && (
          <Button title="查看原订单" variant="light" disabled={!isReady} onPress={() => openOrder(orderId)} />
        )}
      </Card>
    );
  });

  return (
    <AndroidScrollMemoryContext value={offsets}>
      <Screen
        virtualized
        androidCompact
        keptAbove={head}
        androidScrollKey="my-invoices"
        androidScrollReady={isReady}
        refreshing={status === 'loading'}
        onRefresh={() => void pager.refresh()}
        onEndReached={() => void pager.loadMore()}
      >
        {isResting ? <Notice>返回后将重新核对发票记录。</Notice> : cards}
        {status === 'ready' && total === 0 && <Notice>暂无发票记录</Notice>}
        {page > 0 && status !== 'suspended' && (
          <AndroidPageSummary>{`已显示 ${items.length} / ${total} 条 · 已加载 ${page} / ${pageCount} 页`}</AndroidPageSummary>
        )}
        {page > 0 && page < pageCount && trouble}
        {isReady && hasMoreInvoices(snapshot) && (
          <Button title="加载更多发票" variant="light" onPress={() => void pager.loadMore()} />
        )}
      </Screen>
    </AndroidScrollMemoryContext>
  );
}
