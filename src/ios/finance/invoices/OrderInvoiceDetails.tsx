/*
 * Shows the invoice of one order together with its red-letter corrections. One hook supplies three
 * reads: the invoice list, the order and the adjustments. The invoice is then picked from the list
 * by order and, where there are several, by the member's choice. It is handed to the request form,
 * which also handles an order without an invoice, while the adjustments are narrowed to the same
 * invoice and listed below it.
 */
import { Fragment, type ReactNode, useState } from 'react';

import { Button, Notice, Screen, SectionTitle } from '../../../ui/widgets';
import { FinancialLines } from '../FinancialLines';
import { FinancialReadRetry, FinancialReadStatus } from '../FinancialReadStatus';
import { invoicesOfOrder } from './customerInvoice';
import { adjustmentDetails } from './invoiceDetails';
import { IOSInvoiceDownload } from './documents/IOSInvoiceDownload';
import { OrderInvoice } from './request/OrderInvoice';
import { useInvoiceReads } from './useInvoiceReads';
import type { InvoiceAccess } from './request/useOrderInvoice';

export interface InvoiceSelection {
  orderId: string;
  /**
   * Without it the order's sole invoice is shown, or the member is asked to choose among several.
   */
  invoiceId?: string;
}

interface InvoiceDetailsProps extends InvoiceSelection {
  access: InvoiceAccess;
  header: ReactNode;
  scrollKey: string;
}

export function InvoiceDetails({ access, orderId, invoiceId = '', header, scrollKey }: InvoiceDetailsProps) {
  const { list, order, adjustments, refreshing, current, again } = useInvoiceReads(access, orderId);
  // The prop is just the starting value; a tap on one of several invoices replaces it.
  const [chosenId, setChosenId] = useState(invoiceId);
  const invoices = invoicesOfOrder(list.data, orderId);
  // Picking the first of several by itself could show the wrong document, so nothing is picked
  // until an id is known.
  const mustChoose = !chosenId && invoices.length > 1;
  // With invoices b and c and no chosen id this is undefined; after a tap on c it is c. A lone
  // invoice is taken without a choice. An id that isn't in the list also gives undefined.
  const invoice = mustChoose ? undefined : invoices.find(({ id }) => !chosenId || id === chosenId);
  // Undefined means that the adjustments haven't been read, an empty array that this invoice has
  // none. The notices below tell the two apart.
  const ownAdjustments = adjustments.value?.filter((row) => row.invoiceId === invoice?.id);
  // Reloads invoices and adjustments but not the order, which has its own retry; pulling down
  // reloads all three.
  const refresh = again(list.refresh, adjustments.reload);

  return (
    <Screen
      refreshing={refreshing}
      onRefresh={again(list.refresh, order.refresh, adjustments.reload)}
      pullable={current}
      scrollPositionKey={scrollKey}
      scrollPositionReady
    >
      {header}
      <FinancialReadStatus
        title="消费者发票记录"
        loaded={list.loaded}
        error={list.error}
        refresh={again(list.refresh)}
        pullToRefresh={current}
      />
      {adjustments.error !== '' && (
        <>
          <Notice>{adjustments.error}</Notice>
          {current && <FinancialReadRetry title="红冲记录" refresh={again(adjustments.reload)} />}
        </>
      )}
      {!current && <Button title="刷新发票与红冲记录" variant="light" onPress={refresh} />}
      {mustChoose ? (
        <>
          <Notice>本订单有多条发票，请选择具体原发票，不自动替你判断。</Notice>
          {invoices.map(({ id, invoiceRequestNo }) => (
            <Button key={id} title={`查看原发票 ${invoiceRequestNo}`} onPress={() => setChosenId(id)} />
          ))}
        </>
      ) : (
        <OrderInvoice
          {...access}
          {...{ orderId, invoice, list, order, refresh }}
          onRetryOrder={again(order.refresh)}
          pullToRefresh={current}
        />
      )}
      {invoice && (
        <>
          <SectionTitle>退款红冲记录</SectionTitle>
          {!ownAdjustments && !adjustments.error && <Notice>正在读取红冲记录…</Notice>}
          {ownAdjustments?.map((adjustment) => (
            <Fragment key={adjustment.id}>
              <FinancialLines title="红字调整" lines={adjustmentDetails(adjustment)} />
              {Boolean(adjustment.redInvoiceFileReference) && (
                <IOSInvoiceDownload
                  scope={access.scope}
                  invoice={invoice}
                  adjustment={adjustment}
                  enabled={current}
                />
              )}
            </Fragment>
          ))}
          {ownAdjustments?.length === 0 && <Notice>本次查询未返回该发票的红冲记录。</Notice>}
        </>
      )}
    </Screen>
  );
}
