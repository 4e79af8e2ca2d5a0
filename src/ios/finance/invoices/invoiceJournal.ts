import { API_URL } from '../../../core/api';
import type { FinancialSession } from '../../../core/finance/financialRequest';
import { queued } from '../../../core/journal/exclusive';
import { keySlug } from '../../../core/journal/keySpellings';
import { isSameJson } from '../../../core/json';
import { accountScopedKey, securePaymentStorage as storage } from '../../../core/session/sessionStorage';
import { is } from '../../../core/shape';
import { type InvoiceFields, readInvoiceFields } from './invoiceFields';

export interface PendingInvoiceRequest {
  fields: InvoiceFields;
  /** Null until the server has named the invoice. */
  invoiceId: string | null;
}

export interface InvoiceDraft {
  fields: InvoiceFields;
  pending: PendingInvoiceRequest | null;
}

export type InvoiceJournal = ReturnType<typeof invoiceJournal>;

const fields = is.readBy(readInvoiceFields);

const recordOf = (accountId: string, orderId: string) =>
  is.record({
    version: is.equal(1),
    accountId: is.equal(accountId),
    orderId: is.equal(orderId),
    data: is.record({
      pending: is.optional(is.nullable(is.record({ invoiceId: is.nullable(is.string), fields }))),
      fields,
    }),
  });

/** A pending request is never dropped or changed; it can only learn its invoice's id. */
function keeps(stored: PendingInvoiceRequest, next: PendingInvoiceRequest | null): boolean {
  if (!next || !isSameJson(stored.fields, next.fields)) return false;
  return stored.invoiceId === null || stored.invoiceId === next.invoiceId;
}

/** The draft of one order's invoice on this phone, with its request once that was begun. */
export function invoiceJournal({ accountId }: FinancialSession, orderId: string) {
  const key = accountScopedKey(`consumer_invoice_${keySlug(API_URL)}_${orderId}`, accountId);
  const lock = { storage, space: 'consumer invoice', key };
  const head = { version: 1, accountId, orderId };
  const foreign = () => new Error('原发票草稿与当前账号或订单不一致，请保留记录');

  function draftIn(record: unknown): InvoiceDraft {
    const { data } = recordOf(accountId, orderId).require(record, foreign);
    const { pending } = data;
    return {
      fields: data.fields,
      pending: pending ? { fields: pending.fields, invoiceId: pending.invoiceId } : null,
    };
  }

  async function stored(): Promise<InvoiceDraft | null> {
    const text = await storage.read(key);
    return text ? draftIn(JSON.parse(text)) : null;
  }

  return {
    read: () => queued(lock, stored),
    write: (draft: InvoiceDraft) =>
      queued(lock, async () => {
        const data = draftIn({ ...head, data: draft });
        const pending = (await stored())?.pending;
        if (pending && !keeps(pending, data.pending)) throw new Error('原发票申请待核对，不能覆盖原资料');
        await storage.write(key, JSON.stringify({ ...head, data }));
      }),
  };
}
