/*
 * Keeps the invoice draft of one account and order in a device record, together with the request
 * begun from it. The same schema check is handed to the record store and applied to each draft
 * before it is written, so both sides agree on version, account and order. A write then compares
 * the new draft with the stored one inside `change`, where a request already recorded limits what
 * may replace it.
 */
import { fault } from '../../../../core/ensure';
import type { FinancialSession } from '../../../../core/finance/financialRequest';
import { isSameJsonText } from '../../../../core/json';
import { is } from '../../../../core/shape';
import { apiSlug, deviceRecord } from '../../deviceRecord';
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
  if (!next || !isSameJsonText(stored.fields, next.fields)) return false;
  // A stored id of null accepts any next id, while a stored id "A" accepts only "A", so an id once
  // learned cannot go back to null.
  return stored.invoiceId === null || stored.invoiceId === next.invoiceId;
}

/** The draft of one order's invoice on this phone, with its request once that was begun. */
export function invoiceJournal({ accountId }: FinancialSession, orderId: string) {
  const head = { version: 1, accountId, orderId };
  const foreign = fault('原发票草稿与当前账号或订单不一致，请保留记录');

  function check(record: unknown): typeof head & { data: InvoiceDraft } {
    const { data } = recordOf(accountId, orderId).require(record, foreign);
    const pending = data.pending ? { fields: data.pending.fields, invoiceId: data.pending.invoiceId } : null;
    return { ...head, data: { fields: data.fields, pending } };
  }

  const prefix = `consumer_invoice_${apiSlug()}_${orderId}`;
  const { read, change } = deviceRecord(prefix, accountId, check);
  return {
    read: async () => (await read())?.data ?? null,
    async write(draft: InvoiceDraft): Promise<void> {
      // Checking comes before `change`, so a malformed draft throws without touching the stored
      // record.
      const next = check({ ...head, data: draft });
      await change((stored) => {
        const pending = stored?.data.pending;
        // Only the pending parts are compared. The draft's own `fields` may still differ from
        // those of the request.
        if (pending && !keeps(pending, next.data.pending))
          throw new Error('原发票申请待核对，不能覆盖原资料');
        return next;
      });
    },
  };
}
