/*
 * Keeps one order's draft on the device, together with how far its request has come. Reads and
 * writes go through a typed record that is given the caller's check, so the client decides whether
 * its page and account still hold. Text that doesn't fit the shape raises an error instead of
 * being replaced by an empty draft.
 */
import { isUuidText } from '../../../core/ids';
import { createTypedRecord } from '../../../core/journal/journalRecord';
import { NonpaymentInputError } from '../../../core/messages/inputErrors';
import type { TextStorage } from '../../../core/session/sessionStorage';
import { type Checked, is } from '../../../core/shape';
import { consumerInvoiceDraft, emptyConsumerInvoiceDraft } from './consumerInvoiceDraft';

/** It's pending from just before the request leaves until the invoice with the receipt's id has been read. */
const localRecord = is
  .record({ draft: consumerInvoiceDraft, pending: is.boolean, receiptId: is.optional(isUuidText) })
  .where(({ pending, receiptId }) => pending || receiptId === undefined);
export type ConsumerInvoiceLocalRecord = Checked<typeof localRecord>;

const damaged = (cause?: unknown) =>
  cause instanceof SyntaxError ? cause : new NonpaymentInputError('本机开票草稿无法核对，原记录已保留');

export function consumerInvoiceJournal(storage: TextStorage, key: string, check: () => void) {
  const { read, write } = createTypedRecord({
    storage,
    key,
    check,
    shape: localRecord,
    damaged,
    unsaved: null,
  });
  // With no record stored, reading gives a new empty draft that isn't pending, and writes nothing.
  return {
    read: async (): Promise<ConsumerInvoiceLocalRecord> =>
      (await read()) ?? { draft: emptyConsumerInvoiceDraft(), pending: false },
    write,
  };
}
