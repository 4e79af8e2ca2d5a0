/*
 * Checks the invoice replies of the server and answers questions about them. A single invoice
 * passes the general money-record check first and then the stricter one for its owner, type and
 * amounts; lists run each item through the same path, so one bad invoice refuses the whole list.
 * The small predicates at the end decide what counts as a consumer invoice, which ones belong to
 * an order, and whether an order can have one.
 */
import { countValue, dateValue, textValue } from '../../../core/finance/financialValues';
import { type JsonRecord, recordOf } from '../../../core/json';
import { is } from '../../../core/shape';
import { type ConsumerOrder, type InvoiceRecord, verified, verifyInvoice } from '../financialRecords';
import { isPaid } from '../orders/orderRecords';
import { invoiceKind, titleType } from './request/invoiceFields';

export interface InvoiceListResult {
  items: InvoiceRecord[];
  /** The server has no invoices beyond these. */
  complete: boolean;
  /**
   * The server's own count, which may be larger than the number of items.
   */
  total: number;
}

/** A red-letter correction of an issued invoice, after a refund. */
export interface InvoiceAdjustment extends JsonRecord {
  id: string;
  invoiceId: string;
  amountMinor: number;
  status: string;
}

/**
 * Built per account, because the applicant must equal the signed-in member.
 */
const invoiceOf = (accountId: string) =>
  is.record({
    applicantUserId: is.equal(accountId),
    invoiceType: is.oneOf(['consumer_sale', 'platform_service_fee', 'apple_channel_service_fee']),
    invoiceKind,
    titleType,
  });

/** The same record, if it's this member's and its amounts add up. */
export function customerInvoice(value: unknown, accountId: string): InvoiceRecord {
  const invoice = verifyInvoice(value);
  // Called for its refusal alone: the record it returns is the same object as invoice.
  verified(invoiceOf(accountId), invoice, '发票与当前账号不一致，请重新查询');
  // An amount of 300 with 100 corrected must come with a net of 200; a net of 300 is refused
  // below.
  const net = countValue(invoice.amountMinor) - countValue(invoice.redAdjustedMinor);
  dateValue(invoice.requestedAt);
  textValue(invoice.purchaserName);
  if (invoice.netAmountMinor !== net) throw new Error('发票金额和红冲记录尚未核对一致，请重新查询');
  return invoice;
}

export function invoiceList(reply: unknown, accountId: string): InvoiceListResult {
  // A bare array counts as the full list, so its total is its length.
  const list = Array.isArray(reply) ? { items: reply, total: reply.length } : recordOf(reply);
  if (!Array.isArray(list.items)) throw new Error('发票列表未能读取，请重试，不能据此判断没有申请');
  const total = countValue(list.total);
  // One item with total 0 is a contradiction and is refused. One item with total 3 passes, but the
  // list is then marked incomplete.
  if (total < list.items.length) throw new Error('发票列表数量未确认，请重新读取');
  const items = list.items.map((item) => customerInvoice(item, accountId));
  return { items, complete: total === items.length, total };
}

export function invoiceAdjustments(reply: unknown): InvoiceAdjustment[] {
  if (!Array.isArray(reply)) throw new Error('红冲记录暂未读取成功，请重试');
  // The spread comes first, so the checked fields replace the raw ones while the rest of the row
  // is kept.
  return reply.map(recordOf).map((row) => ({
    ...row,
    id: textValue(row.id),
    invoiceId: textValue(row.invoiceId),
    amountMinor: countValue(row.amountMinor),
    status: textValue(row.status),
  }));
}

export const isConsumerInvoice = ({ invoiceType }: InvoiceRecord) => invoiceType === 'consumer_sale';

/**
 * A list not yet read gives an empty array too, so an empty result alone doesn't prove that the
 * order has no invoice.
 */
export const invoicesOfOrder = (list: InvoiceListResult | null, orderId: string): InvoiceRecord[] =>
  list?.items.filter((invoice) => isConsumerInvoice(invoice) && invoice.orderId === orderId) ?? [];

export const hasInvoiceDocument = (invoice: InvoiceRecord) =>
  Boolean(invoice.invoiceFileReference || invoice.providerInvoiceId);

/**
 * Being paid isn't enough: an order whose paid amount is 0 has nothing to invoice, and an
 * unconfirmed payee leaves open who would issue it.
 */
export const canApplyInvoice = (order: ConsumerOrder): boolean =>
  isPaid(order) && order.money.paidMinor > 0 && order.payee.type !== 'unconfirmed';
