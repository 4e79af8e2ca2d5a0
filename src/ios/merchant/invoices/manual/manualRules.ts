import { isDateTime } from '../../../../core/dateTime';
import { ensure } from '../../../../core/ensure';
import { isUuidText } from '../../../../core/ids';
import { isOneOf, type JsonRecord, parseJsonRecord } from '../../../../core/json';
import { isMerchantSale } from '../merchantInvoices';
import type { MerchantInvoiceDraft } from './manualDraft';

/** Whether the invoice still waits for its merchant, and nobody else has begun to issue it. */
export const takesManualInvoice = (invoice: JsonRecord): boolean =>
  isUuidText(invoice.id) &&
  isUuidText(invoice.merchantProfileId) &&
  isMerchantSale(invoice) &&
  isOneOf(['requested', 'reviewing'], invoice.status) &&
  isOneOf(['REQUESTED', 'AWAITING_REVIEW', 'REISSUE_PENDING'], invoice.lifecycleStatus) &&
  !(invoice.providerApplicationId || invoice.providerInvoiceId || invoice.invoiceFileReference);

export function requireManualInvoice(invoice: JsonRecord): void {
  ensure(takesManualInvoice(invoice), '此票据不能补传手工发票，请查询已有开票进度，避免重复开票');
}

/** Refuses unless the invoice shows this very draft as delivered. */
export function assertIssued(invoice: JsonRecord, draft: MerchantInvoiceDraft): void {
  const original = parseJsonRecord(draft.original);
  const expected = {
    id: draft.receiptId,
    merchantProfileId: draft.merchantId,
    status: 'issued',
    lifecycleStatus: 'DELIVERED',
    invoiceCode: draft.code.trim(),
    invoiceNo: draft.number.trim(),
    invoiceFileReference: draft.document?.reference,
  };
  ensure(
    original &&
      draft.document &&
      isMerchantSale(invoice) &&
      isDateTime(invoice.issuedAt) &&
      ['orderId', 'amountMinor', 'netAmountMinor', 'generation'].every(
        (name) => invoice[name] === original[name],
      ) &&
      Object.entries(expected).every(([name, value]) => invoice[name] === value),
    '原票据交付结果尚未确认，请查询原记录',
  );
}
