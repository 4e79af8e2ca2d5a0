/*
 * Reads a member's invoices, orders and adjustments, and asks for a new invoice. The readers pass
 * a verifier along with the path, so their callers get checked records. The request builds on
 * those readers: it validates the fields, reads the order and the invoice list again, and posts
 * only if the full list shows no invoice for the order.
 */
import {
  financialRequest,
  type FinancialSession,
  readFinancial,
} from '../../../core/finance/financialRequest';
import { type InvoiceRecord, verifyConsumerOrder } from '../financialRecords';
import {
  canApplyInvoice,
  customerInvoice,
  invoiceAdjustments,
  invoiceList,
  invoicesOfOrder,
  isConsumerInvoice,
} from './customerInvoice';
import { type InvoiceFields, invoiceFieldsPayload } from './request/invoiceFields';

type IsCurrent = () => boolean;

/**
 * The id is encoded so that it stays one path segment: a/b becomes /orders/a%2Fb.
 */
export const orderPath = (orderId: string) => `/orders/${encodeURIComponent(orderId)}`;

export function loadInvoices(scope: FinancialSession, signal: AbortSignal, isCurrent: IsCurrent) {
  const read = (reply: unknown) => invoiceList(reply, scope.accountId);
  return readFinancial(scope, 'account', '/invoices/me', signal, read, isCurrent);
}

export function loadInvoiceOrder(
  scope: FinancialSession,
  orderId: string,
  signal: AbortSignal,
  isCurrent: IsCurrent,
) {
  const read = (reply: unknown) => verifyConsumerOrder(reply, orderId);
  return readFinancial(scope, 'account', orderPath(orderId), signal, read, isCurrent);
}

export function loadInvoiceAdjustments(scope: FinancialSession, signal: AbortSignal, isCurrent: IsCurrent) {
  return readFinancial(scope, 'account', '/invoices/me/adjustments', signal, invoiceAdjustments, isCurrent);
}

/** The order's invoice, asked for only if it has none. The request has no key: the re-read keeps it single. */
export async function requestCustomerInvoice(
  scope: FinancialSession,
  orderId: string,
  fields: InvoiceFields,
  signal: AbortSignal,
  isCurrent: IsCurrent,
  enabled: boolean,
): Promise<InvoiceRecord> {
  // This check and that of the fields below come before any network call, so a refusal here leaves
  // nothing pending on the server.
  if (!enabled) throw new Error('本版尚未开放提交，可先保留发票草稿');
  const body = JSON.stringify(invoiceFieldsPayload(fields));
  const order = await loadInvoiceOrder(scope, orderId, signal, isCurrent);
  const list = await loadInvoices(scope, signal, isCurrent);
  // A partial list can't prove that the order has no invoice, so it stops the request.
  if (!list.complete) throw new Error('已有申请记录还未完整读取，请先核对原申请');
  // Two are enough to tell none, one and several apart.
  const [earlier, another] = invoicesOfOrder(list, orderId);
  if (another) throw new Error('本订单有多条发票记录，请先选择原发票核对，不要重新申请');
  // Comes before the check of the order, so an existing invoice is returned even if the order
  // could no longer get a new one.
  if (earlier) return earlier;
  if (!canApplyInvoice(order)) throw new Error('订单状态或开票主体尚不满足申请条件，请重新核对');

  // No automatic retry: if just the reply was lost, a repeated POST could create a second invoice.
  const options = { method: 'POST', retryCount: 0, signal, body };
  const reply = await financialRequest(scope, `/invoices${orderPath(orderId)}`, options, isCurrent);
  const invoice = customerInvoice(reply, scope.accountId);
  // The invoice may already exist when this throws, which is why the message sends the member to
  // the original record.
  if (!isConsumerInvoice(invoice) || invoice.orderId !== orderId) {
    throw new Error('申请返回与原订单不一致，请查询原记录，不要重复申请');
  }
  return invoice;
}
