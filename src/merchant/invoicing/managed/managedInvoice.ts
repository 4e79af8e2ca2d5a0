/*
 * Turns an unknown server record into a checked ManagedInvoice and tells which lifecycles can be
 * approved and which count as ended. One record passes two checks, the terms tied to the merchant
 * and the particulars, and the fields of both are joined under the app's own names. A wrong field
 * in either refuses the record. The label table doubles as the list of accepted lifecycle values.
 */
import { isOneOf } from '../../../core/json';
import { is } from '../../../core/shape';
import { count, entityId, instant, visibleText, workspaceFault } from './workspaceFields';

export const managedInvoiceLabels = {
  REQUESTED: '申请已记录',
  AWAITING_REVIEW: '等待开票审核',
  APPROVED: '审核通过，等待提交',
  SUBMITTING: '正在提交开票',
  ACCEPTED: '开票服务已受理',
  ISSUED: '已开具',
  DELIVERING: '正在交付发票',
  DELIVERED: '已交付发票',
  REJECTED: '审核未通过',
  FAILED_RETRYABLE: '开票未完成，可核对后重试',
  FAILED_FINAL: '开票未完成，需人工处理',
  RESULT_UNKNOWN: '开票结果待核对，请勿重复提交',
  REVERSAL_PENDING: '等待红字处理',
  REVERSING: '红字处理中',
  REVERSED: '已红字处理',
  REISSUE_PENDING: '等待重新开具',
} as const;
type Lifecycle = keyof typeof managedInvoiceLabels;

const APPROVABLE: Lifecycle[] = ['AWAITING_REVIEW', 'FAILED_RETRYABLE', 'REISSUE_PENDING'];
/**
 * ISSUED and DELIVERING count as ended although delivery may still follow. RESULT_UNKNOWN is in
 * neither list, so such an application can't be approved and doesn't release a pending record.
 */
const FINAL: Lifecycle[] = ['ISSUED', 'DELIVERING', 'DELIVERED', 'REJECTED', 'FAILED_FINAL', 'REVERSED'];

export const awaitsApproval = ({ lifecycle }: ManagedInvoice) => isOneOf(APPROVABLE, lifecycle);
export const hasEnded = ({ lifecycle }: ManagedInvoice) => isOneOf(FINAL, lifecycle);

/**
 * The amounts must agree among themselves: 9 less 2 adjusted gives a net of 7, and a record
 * claiming 8 is refused. So is one that names another merchant.
 */
const termsOf = (merchantId: string) =>
  is
    .record({
      merchantProfileId: is.equal(merchantId),
      lifecycleStatus: is.keyOf(managedInvoiceLabels),
      invoiceKind: is.oneOf(['ordinary', 'special']),
      issuanceMethod: is.oneOf([null, 'manual', 'wechat_service_provider']),
      amountMinor: count,
      redAdjustedMinor: count,
      netAmountMinor: count,
    })
    .where((terms) => terms.netAmountMinor === terms.amountMinor - terms.redAdjustedMinor);

const particulars = is.record({
  id: entityId,
  invoiceRequestNo: visibleText(128),
  version: count,
  generation: count,
  scene: visibleText(80),
  invoiceType: visibleText(80),
  issuerType: visibleText(80),
  itemName: visibleText(512),
  requestedAt: instant,
  hasDocument: is.boolean,
});

/** A consumer's application for an invoice, in the workspace or as the receipt of an approval. */
export function readManagedInvoice(record: unknown, merchantId: string) {
  const terms = termsOf(merchantId).require(record, workspaceFault);
  const { invoiceRequestNo, itemName, ...rest } = particulars.require(record, workspaceFault);
  return {
    ...rest,
    merchantId,
    number: invoiceRequestNo,
    title: itemName,
    lifecycle: terms.lifecycleStatus,
    statusLabel: managedInvoiceLabels[terms.lifecycleStatus],
    kind: terms.invoiceKind,
    issuanceMethod: terms.issuanceMethod,
    amountMinor: terms.amountMinor,
    netMinor: terms.netAmountMinor,
  };
}
export type ManagedInvoice = ReturnType<typeof readManagedInvoice>;
