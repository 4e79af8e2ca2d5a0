import type { RunningOperation } from '../../../../core/currentness/createOperations';
import type { FinancialSession } from '../../../../core/finance/financialRequest';
import type { InvoiceRecord } from '../../financialRecords';
import { canApplyInvoice, invoicesOfOrder } from '../customerInvoice';
import { loadInvoiceOrder, loadInvoices, requestCustomerInvoice } from '../customerInvoiceClient';
import { type InvoiceFields, invoiceFieldsPayload } from './invoiceFields';
import type { InvoiceDraft } from './invoiceJournal';

export interface InvoiceOperation extends RunningOperation {
  scope: FinancialSession;
  orderId: string;
  /** Writes the draft to the order's journal. */
  save: (draft: InvoiceDraft) => Promise<void>;
}

export const pendingDraft = (fields: InvoiceFields, invoiceId: string | null = null): InvoiceDraft => ({
  fields,
  pending: { fields, invoiceId },
});

/** Checks the draft against the order and saves it, unless the order has an invoice by now: that is answered. */
export async function prepareInvoice(
  { scope, orderId, signal, isCurrent, save }: InvoiceOperation,
  draft: InvoiceDraft,
): Promise<InvoiceRecord | null> {
  invoiceFieldsPayload(draft.fields);
  const order = await loadInvoiceOrder(scope, orderId, signal, isCurrent);
  const list = await loadInvoices(scope, signal, isCurrent);
  if (!canApplyInvoice(order) || !list.complete) {
    throw new Error('订单状态或已有发票记录尚不满足申请条件，请重新查询');
  }
  const [earlier = null, another] = invoicesOfOrder(list, orderId);
  if (another) throw new Error('本订单有多条发票记录，请先选择原发票核对');
  if (!earlier) await save(draft);
  return earlier;
}

/** Writes the request down, sends it and notes its invoice. Null when the operation ended before the sending. */
export async function submitInvoice(
  { scope, orderId, signal, isCurrent, save }: InvoiceOperation,
  fields: InvoiceFields,
  enabled: boolean,
): Promise<InvoiceRecord | null> {
  await save(pendingDraft(fields));
  if (!isCurrent()) return null;
  const invoice = await requestCustomerInvoice(scope, orderId, fields, signal, isCurrent, enabled);
  await save(pendingDraft(fields, invoice.id));
  return invoice;
}
