/*
 * Keeps one invoice draft per withdrawal on the device and checks its shape whenever it is read.
 * The stored record wraps the draft with a version, the account and the withdrawal, and a mismatch
 * in any of them is refused with an error rather than treated as an absent draft. Callers see only
 * the draft itself, or null if nothing is stored.
 */
import type { FinancialSession } from '../../../../core/finance/financialRequest';
import { isUuidText } from '../../../../core/ids';
import { recordOf } from '../../../../core/json';
import { refusal } from '../../../../core/messages/inputErrors';
import { type Checked, is } from '../../../../core/shape';
import { apiSlug, deviceRecord } from '../../deviceRecord';
import { type CorporateInvoiceFields, invoiceFields } from './invoiceFields';

/**
 * From 1 byte to 20 × 1024 × 1024 = 20,971,520 bytes, both included, so an empty file is refused.
 */
export const invoiceBytes = is.integer(1, 20_971_520);

/** Each stage is written before the request that it stands for, and nothing leads out of 'submitting'. */
const invoiceUpload = is.record({
  fileName: is.text(0, 180),
  byteSize: invoiceBytes,
  documentId: is.nullable(isUuidText),
  stage: is.oneOf(['initializing', 'transferred', 'submitting']),
});
export type CorporateInvoiceUpload = Checked<typeof invoiceUpload>;

export interface CorporateInvoiceDraft {
  fields: CorporateInvoiceFields;
  upload: CorporateInvoiceUpload | null;
}

function readDraft(value: unknown): CorporateInvoiceDraft {
  // The default covers a draft without an `upload` key; a record that is present but malformed
  // still throws.
  const { fields, upload = null } = recordOf(value);
  return {
    fields: invoiceFields.require(fields, refusal('本机票据草稿无法读取，请保留原记录')),
    upload: is.nullable(invoiceUpload).require(upload, refusal('原材料记录无法读取，请保留原记录')),
  };
}

/**
 * The expected ids are part of the shape itself, so it has to be built anew for each account and
 * withdrawal.
 */
const storedDraftOf = (accountId: string, withdrawalId: string) =>
  is.record({
    version: is.equal(1),
    accountId: is.equal(accountId),
    withdrawalId: is.equal(withdrawalId),
    draft: is.readBy(readDraft),
  });
export type CorporateInvoiceDraftRecord = Checked<typeof storedDraftOf>;

export function invoiceDraftStore({ accountId }: FinancialSession, withdrawalId: string) {
  const { read, write } = deviceRecord<CorporateInvoiceDraftRecord>(
    `ios_invoice_${apiSlug()}_${withdrawalId}`,
    accountId,
    (value) =>
      storedDraftOf(accountId, withdrawalId).require(value, refusal('票据草稿与当前账号或原单不一致')),
    { emptyIsNone: false },
  );
  return {
    // Null tells `load` to start from the initial fields, whereas an unreadable draft throws and
    // so isn't silently replaced.
    read: async () => (await read())?.draft ?? null,
    write: (draft: CorporateInvoiceDraft) => write({ version: 1, accountId, withdrawalId, draft }),
  };
}
