import { isOneOf } from '../../core/json';
import { NonpaymentInputError } from '../../core/messages/inputErrors';
import { is } from '../../core/shape';
import { textOf } from '../../core/text';
import {
  entityId,
  merchantDataError,
  merchantRecord,
  merchantText,
  minor,
  statusLabelOf,
  statusText,
  timestamp,
} from './merchantFields';

export const merchantInvoiceLabels = {
  requested: '等待开票处理',
  reviewing: '开票审核中',
  issued: '已开票',
  rejected: '开票申请未通过',
  red_adjustment_pending: '红字调整处理中',
  partially_red_adjusted: '已部分红字调整',
  red_adjusted: '已红字调整',
  cancelled: '开票申请已取消',
};

const ADJUSTMENT_LABELS = { pending: '等待红字调整', issued: '已红字调整', rejected: '红字调整未通过' };

/** An invoice, or a red-letter adjustment under the number and title of its invoice. */
export interface MerchantInvoiceRow {
  id: string;
  invoiceId: string;
  kind: 'invoice' | 'adjustment';
  status: string;
  statusLabel: string;
  amountMinor: number;
  netMinor: number | null;
  number: string;
  title: string;
  requestedAt: string | null;
  merchantIssued: boolean;
  canIssueManually: boolean;
  documentAvailable: boolean;
}

const invoiceOf = (merchantProfileId: string) =>
  is
    .record({
      merchantProfileId: is.equal(merchantProfileId),
      invoiceType: is.oneOf(['consumer_sale', 'platform_service_fee']),
      id: entityId,
      amountMinor: minor,
      redAdjustedMinor: minor,
      netAmountMinor: minor,
      status: statusText,
      invoiceRequestNo: merchantText(128),
      itemName: merchantText(2000),
      requestedAt: timestamp,
      issuerType: is.readBy(textOf),
      invoiceFileReference: is.readBy(textOf),
    })
    .where((invoice) => invoice.netAmountMinor === invoice.amountMinor - invoice.redAdjustedMinor);

export function merchantInvoice(reply: unknown, merchantProfileId: string): MerchantInvoiceRow {
  const invoice = invoiceOf(merchantProfileId).require(reply, merchantDataError);
  const { id, status, amountMinor, requestedAt } = invoice;
  const merchantIssued =
    invoice.invoiceType === 'consumer_sale' && invoice.issuerType === 'community_merchant';
  return {
    id,
    invoiceId: id,
    kind: 'invoice',
    status,
    statusLabel: statusLabelOf(merchantInvoiceLabels, status),
    amountMinor,
    netMinor: invoice.netAmountMinor,
    number: invoice.invoiceRequestNo,
    title: invoice.itemName,
    requestedAt,
    merchantIssued,
    canIssueManually: merchantIssued && (status === 'requested' || status === 'reviewing'),
    documentAvailable: invoice.invoiceFileReference !== '',
  };
}

const issuance = is.record({
  generation: is.integer(1),
  version: is.integer(1),
  issuanceMethod: is.nullable(is.oneOf(['manual', 'wechat_service_provider'])),
  providerApplicationId: is.nullable(is.string),
  providerInvoiceId: is.nullable(is.string),
});

const OPEN_LIFECYCLES = ['REQUESTED', 'AWAITING_REVIEW', 'REISSUE_PENDING'];

/** The merchant's own invoice for a sale, with what decides whether it may be issued by hand. */
export function merchantNormalInvoice(reply: unknown, merchantProfileId: string) {
  const { lifecycleStatus, providerOperationId = null } = merchantRecord(reply);
  const invoice = merchantInvoice(reply, merchantProfileId);
  if (!invoice.merchantIssued) throw merchantDataError();
  const { providerApplicationId, providerInvoiceId, ...state } = issuance.require(reply, merchantDataError);
  const isWithProvider =
    state.issuanceMethod === 'wechat_service_provider' ||
    [providerApplicationId, providerInvoiceId, providerOperationId].some((id) => id !== null);
  return {
    ...invoice,
    ...state,
    merchantProfileId: entityId.require(merchantProfileId, merchantDataError),
    manualEligible: invoice.canIssueManually && !isWithProvider && isOneOf(OPEN_LIFECYCLES, lifecycleStatus),
  };
}

export type MerchantNormalInvoice = ReturnType<typeof merchantNormalInvoice>;

const adjustmentReply = is.record({
  invoiceId: entityId,
  amountMinor: minor,
  status: statusText,
  id: entityId,
  issuedAt: is.nullable(timestamp),
  redInvoiceFileReference: is.readBy(textOf),
});

export function merchantInvoiceAdjustment(
  reply: unknown,
  invoices: readonly MerchantInvoiceRow[],
): MerchantInvoiceRow {
  const { issuedAt, redInvoiceFileReference, ...adjustment } = adjustmentReply.require(
    reply,
    merchantDataError,
  );
  const invoice = invoices.find(({ id }) => id === adjustment.invoiceId);
  if (!invoice || adjustment.amountMinor > invoice.amountMinor) throw merchantDataError();
  return {
    ...adjustment,
    kind: 'adjustment',
    statusLabel: statusLabelOf(ADJUSTMENT_LABELS, adjustment.status),
    netMinor: null,
    number: invoice.number,
    title: invoice.title,
    requestedAt: issuedAt,
    merchantIssued: invoice.merchantIssued,
    canIssueManually: invoice.merchantIssued && adjustment.status === 'pending',
    documentAvailable: redInvoiceFileReference !== '',
  };
}

/** The server's name for an uploaded PDF. No address of an outside file looks like this. */
export const isFileReference = (value: unknown): value is string =>
  typeof value === 'string' && value.length <= 2000 && /^idoc1\.[A-Za-z0-9_.-]+$/.test(value);

export interface ManualTicket {
  code: string;
  number: string;
  reference: string;
  sha256: string;
}

const typedTicket = is.record({
  code: merchantText(64),
  number: merchantText(64),
  reference: merchantText(2000),
});

/** The body that issues an invoice or an adjustment in one step. */
export function merchantManualInvoice(ticket: ManualTicket, kind: MerchantInvoiceRow['kind']) {
  const { code, number, reference } = typedTicket.require(ticket, merchantDataError);
  if (!isFileReference(reference) || !/^[a-f0-9]{64}$/i.test(ticket.sha256)) {
    throw new NonpaymentInputError('请先选择并上传当前票据PDF，不能填写外部文件地址');
  }
  const hash = ticket.sha256.toLowerCase();
  return kind === 'invoice'
    ? {
        invoiceCode: code.trim(),
        invoiceNo: number.trim(),
        invoiceFileReference: reference,
        invoiceFileHash: hash,
      }
    : {
        redInvoiceCode: code.trim(),
        redInvoiceNo: number.trim(),
        redInvoiceFileReference: reference,
        redInvoiceFileHash: hash,
      };
}

export type MerchantManualInvoiceFields = ReturnType<typeof merchantManualInvoice>;
