/*
 * Turns untyped server replies into typed money records, or throws an error with a Chinese
 * sentence that can be shown as it is. A shape names the fields a record must have, and the
 * exported type is derived from that shape, so the two can't drift apart. The exported verifiers
 * for single records pass their shape, and sometimes a rule about ownership, to one shared check.
 * Label tables do double duty: the keys of the refund table are also the statuses that a refund
 * may have.
 */
import { isDateTime } from '../../core/dateTime';
import { isSafeInteger, type JsonRecord, recordOf } from '../../core/json';
import { labelFor } from '../../core/labels';
import { type Checked, is, type Shape } from '../../core/shape';
import { ORDER_STATUSES } from '../../wallet/orders/orderStatuses';
import { INVOICE_STATUS } from './operationalLabels';

// A verifier hands back the very record that it was given, so the fields that it doesn't name pass through.

const REFUND_LABELS = {
  owner_review: '等待社群审核',
  owner_approved: '社群已同意，等待处理',
  owner_rejected: '社群未同意，可申请平台复核',
  platform_review: '等待平台审核',
  platform_approved: '平台已同意，等待退款',
  platform_rejected: '平台未同意',
  processing: '退款处理中',
  succeeded: '退款已完成',
  failed: '退款暂未完成，请查看进度',
  closed: '退款申请已关闭',
};

const LEDGER_LABELS = {
  purchase: '充值到账',
  tip: '内容打赏',
  tip_reversal: '打赏退回',
  paid_post: '图文解锁',
  course_purchase: '课程购买',
  community_plan_purchase: '社群年费/版本升级',
  course_refund: '课程退钻',
  purchase_reversal: '充值撤销',
  purchase_refund_reversal: '充值退款回收',
  admin_adjustment: '账户调整',
};

export const refundStatusLabel = (status: unknown) => labelFor(REFUND_LABELS, status, '退款状态待确认');
export const diamondTransactionLabel = (type: unknown) => labelFor(LEDGER_LABELS, type, '账户变动');

const present = is.text(1, Infinity);
/**
 * A whole number of minor units, zero allowed and negative refused.
 */
const fen = is.integer(0);

const order = is.record({
  id: present,
  orderNo: is.string,
  subjectTitle: is.string,
  createdAt: isDateTime,
  status: is.oneOf(ORDER_STATUSES),
  money: is.record({ paidMinor: fen, listPriceMinor: fen, discountMinor: fen }),
  refundableRemainingMinor: fen,
  payee: is.record({ type: is.oneOf(['official', 'merchant', 'unconfirmed']), displayName: is.string }),
});

/**
 * At least 1 must have been requested, while the refunded amount may still be 0, as it is before
 * the money moves.
 */
const refund = is.record({
  id: present,
  orderId: present,
  refundNo: present,
  reason: is.string,
  applicantUserId: present,
  requestedMinor: is.integer(1),
  refundedMinor: fen,
  status: is.keyOf(REFUND_LABELS),
});

const invoice = is.record({
  id: present,
  orderId: is.nullable(is.string),
  issuerName: is.string,
  itemName: is.string,
  invoiceRequestNo: is.string,
  netAmountMinor: fen,
  status: is.keyOf(INVOICE_STATUS),
});

/**
 * A negative balance is accepted only on a restricted account: -50 passes with accountRestricted
 * true and is refused with false.
 */
const wallet = is
  .record({
    accountRestricted: is.boolean,
    availableDiamonds: is.integer(),
    cumulativePurchased: is.integer(),
    cumulativeTipped: is.integer(),
  })
  .where(({ accountRestricted, availableDiamonds }) => accountRestricted || availableDiamonds >= 0);

/**
 * Both numbers may be negative: delta carries the direction of the change.
 */
const ledgerEntry = is.record({
  id: present,
  delta: is.integer(),
  balanceAfter: is.integer(),
  createdAt: isDateTime,
});

export type ConsumerOrder = Checked<typeof order> & JsonRecord;
export type RefundRecord = Checked<typeof refund> & JsonRecord;
export type InvoiceRecord = Checked<typeof invoice> & JsonRecord;
export type DiamondWallet = Checked<typeof wallet> & JsonRecord;
export type DiamondLedgerEntry = Checked<typeof ledgerEntry> & JsonRecord;

/**
 * The result of read is compared with null and then dropped. The type predicate narrows the
 * caller's own value instead, which is how extra fields survive.
 */
const fits = <T>(shape: Shape<T>, value: unknown): value is T & JsonRecord => shape.read(value) !== null;

/** The value itself, if it has the shape and keeps the rule. */
export function verified<T>(
  shape: Shape<T>,
  value: unknown,
  refusal: string,
  rule: (record: T & JsonRecord) => boolean = () => true,
): T & JsonRecord {
  // The rule runs after the shape has passed, so it may rely on the typed fields. Either failure
  // gives the same refusal.
  if (fits(shape, value) && rule(value)) return value;
  throw new Error(refusal);
}

export function verifyConsumerOrder(value: unknown, orderId?: string): ConsumerOrder {
  const refusal = '订单信息暂时无法确认，请刷新订单列表后重试';
  // Without an orderId, or with an empty one, a well-formed order of any id is accepted.
  return verified(order, value, refusal, ({ id }) => !orderId || id === orderId);
}

export function verifyRefund(value: unknown, applicantId?: string): RefundRecord {
  const refusal = '退款记录暂时无法读取，请刷新后重试';
  return verified(refund, value, refusal, (it) => !applicantId || it.applicantUserId === applicantId);
}

export function verifyInvoice(value: unknown): InvoiceRecord {
  return verified(invoice, value, '发票记录暂时无法读取，请刷新后重试');
}

export function verifyDiamondWallet(value: unknown, accountId: string | undefined): DiamondWallet {
  // The test is for the key, not its value, so a wallet with testDiamonds: 0 is refused too.
  const isOwnAndReal = (it: JsonRecord) =>
    it.userId === accountId && !('walletEnvironment' in it) && !('testDiamonds' in it);
  return verified(wallet, value, '钻石账户信息暂时无法确认，请刷新后再试', isOwnAndReal);
}

export function verifyDiamondTransaction(value: unknown): DiamondLedgerEntry {
  return verified(ledgerEntry, value, '钻石记录暂时无法确认，请刷新后再试');
}

export function verifyFinancialPage(page: unknown, verifyItem: (item: unknown) => unknown): void {
  // A bare array has no total to compare. In an object a total may be left out, but if present it
  // can't be below the number of items: 3 items with total 2 are refused, with total 5 they pass.
  const { items, total } = Array.isArray(page) ? { items: page, total: undefined } : recordOf(page);
  if (!Array.isArray(items) || (total !== undefined && !isSafeInteger(total, items.length))) {
    throw new Error('记录暂时无法读取，请刷新后重试');
  }
  // The first item that verifyItem refuses ends the check with that item's own error; an empty
  // list passes.
  for (const item of items) verifyItem(item);
}
