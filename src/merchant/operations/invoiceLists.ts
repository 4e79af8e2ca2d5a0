import { haveDistinctIds } from '../../core/areDistinct';
import { nativeEntityId } from '../../core/ids';
import { NonpaymentInputError } from '../../core/messages/inputErrors';
import { merchantRecord } from '../records/merchantFields';
import {
  merchantInvoice,
  merchantInvoiceAdjustment,
  type MerchantInvoiceRow,
} from '../records/merchantInvoice';
import { type OperationsContext, wholeList } from './operationsContext';

/** The merchants that a list of invoices names, each once. */
export const sellersOf = (invoices: readonly unknown[]): string[] => [
  ...new Set(invoices.map((invoice) => nativeEntityId(merchantRecord(invoice).merchantProfileId))),
];

export async function readInvoices({ send, base }: OperationsContext, signal?: AbortSignal) {
  const entries = wholeList(await send(base, { signal }), '发票记录暂时无法核对，请稍后重试');
  const [seller = '', another] = sellersOf(entries);
  if (another) throw new NonpaymentInputError('票据所属商户无法确认，暂不展示或处理');
  const invoices = entries.map((entry) => merchantInvoice(entry, seller));
  if (!haveDistinctIds(invoices)) throw new NonpaymentInputError('票据记录存在重复，暂不处理');
  return invoices;
}

/** An invoice or adjustment as the server has it now; null when it's gone or belongs to another invoice. */
export async function readAgain(
  context: OperationsContext,
  entry: MerchantInvoiceRow,
  signal?: AbortSignal,
): Promise<MerchantInvoiceRow | null> {
  const invoices = await readInvoices(context, signal);
  let rows = invoices;
  if (entry.kind === 'adjustment') {
    const reply = await context.send(`${context.base}/invoice-adjustments`, { signal });
    rows = wholeList(reply, '原红字调整记录无法核对').map((one) => merchantInvoiceAdjustment(one, invoices));
  }
  const fresh = rows.find(({ id }) => id === entry.id);
  return fresh?.invoiceId === entry.invoiceId ? fresh : null;
}

/** Whether what the member looked at still waits for the merchant. */
export const isStillOpen = (
  fresh: MerchantInvoiceRow | null,
  entry: MerchantInvoiceRow,
): fresh is MerchantInvoiceRow => fresh?.status === entry.status && fresh.canIssueManually;

/** How a path names one entry: "invoices/…" or "invoice-adjustments/…". */
export const entryPath = ({ kind, id }: MerchantInvoiceRow) =>
  `${kind === 'invoice' ? 'invoices' : 'invoice-adjustments'}/${id}`;
