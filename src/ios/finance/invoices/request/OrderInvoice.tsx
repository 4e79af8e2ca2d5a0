import { Button, Notice, Outcome } from '../../../../ui/widgets';
import { cashMoneyValue } from '../../cashUnits';
import { FinancialLines } from '../../FinancialLines';
import { FinancialReadStatus } from '../../FinancialReadStatus';
import { hasInvoiceDocument } from '../customerInvoice';
import { IOSInvoiceDownload } from '../documents/IOSInvoiceDownload';
import { invoiceDetails } from '../invoiceDetails';
import { InvoiceDraftForm } from './InvoiceDraftForm';
import { type OrderInvoiceInputs, useOrderInvoice } from './useOrderInvoice';

export interface OrderInvoiceProps extends OrderInvoiceInputs {
  onRetryOrder: () => void;
  pullToRefresh: boolean;
}

/** What an order offers for invoicing, and then its invoice or the member's draft of one. */
export function OrderInvoice({ onRetryOrder, pullToRefresh, ...inputs }: OrderInvoiceProps) {
  const { scope, invoice, list, order, operationsEnabled, authorizationCurrent } = inputs;
  const panel = useOrderInvoice(inputs);
  return (
    <>
      {panel.message !== '' && <Outcome>{panel.message}</Outcome>}
      <FinancialReadStatus
        title="原订单"
        loaded={order.loaded}
        error={order.error}
        refresh={onRetryOrder}
        pullToRefresh={pullToRefresh}
      />
      {order.data && (
        <FinancialLines
          title="原订单开票参考"
          lines={[
            `销售方：${order.data.payee.displayName}`,
            `订单实付：${cashMoneyValue(order.data.money.paidMinor, order.data)}`,
            panel.isEligible
              ? '符合已付款及销售方已确认的基本条件，最终开票金额与资格由平台核对'
              : '订单尚不满足已付款及销售方已确认的基本条件',
          ]}
        />
      )}
      {invoice ? (
        <>
          <FinancialLines title={invoice.itemName} lines={invoiceDetails(invoice)} />
          {hasInvoiceDocument(invoice) ? (
            <IOSInvoiceDownload scope={scope} invoice={invoice} enabled={authorizationCurrent()} />
          ) : (
            <Notice>文件尚未准备好，请查询开票进度。</Notice>
          )}
        </>
      ) : panel.shownInvoice ? (
        <Notice>原发票申请已保留，当前状态尚未确认，请重新读取原记录。</Notice>
      ) : (
        <InvoiceDraftForm
          panel={panel}
          operationsEnabled={operationsEnabled}
          listIncomplete={list.data?.complete === false}
        />
      )}
      {panel.busy && <Button title="停止本次申请处理" variant="light" onPress={panel.stop} />}
    </>
  );
}
