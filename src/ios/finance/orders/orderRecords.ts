/*
 * Reads an order or an invoice out of an unknown reply and puts its codes into words for the
 * screens. A record has to carry a filled id; its other fields go through the plain readers, where
 * a count that is no safe integer becomes null and a bad time becomes ''. The label helpers take a
 * record that was read here, so reading comes first.
 */
import { fault } from '../../../core/ensure';
import { recordOf } from '../../../core/json';
import { labelFor } from '../../../core/labels';
import { STATUS_LABELS } from '../../../core/messages/statusLabels';
import { type Checked, is } from '../../../core/shape';
import { isFilledText } from '../../../core/text';
import { plainCount, plainText, plainTime } from '../plainValues';

const SUBJECTS = {
  course: '课程',
  activity_registration: '活动报名',
  creation_code: '创建码',
  community_membership: '社群会员',
  resource_package: '资源扩容包',
};

const CHANNELS = {
  wechat: '微信聚合支付',
  alipay: '支付宝聚合支付',
  apple_iap: 'App Store 内购',
  google_play: 'Google Play 内购',
};

const INVOICE_STATES = {
  requested: '已申请，待经营主体处理',
  reviewing: '开票处理中',
  issued: '已开具',
  rejected: '申请被驳回',
  red_adjustment_pending: '退款红冲处理中',
  partially_red_adjusted: '已部分红冲',
  red_adjusted: '已全部红冲',
  cancelled: '已取消',
};

/**
 * Both readers and the nested money record refuse with this one sentence, so the screen words a
 * bad reply alike wherever it broke.
 */
const unreadable = fault('返回的资料暂时无法确认，请刷新核对');

const money = is.record({
  paidMinor: plainCount,
  channelFeeMinor: plainCount,
  distributableMinor: plainCount,
  platformFeeBps: plainCount,
  beneficiaryBps: plainCount,
  reserveBps: plainCount,
});

/**
 * `money` passes through `recordOf` before its own shape reads it, so a fee that is no safe
 * integer is null there and doesn't refuse the order.
 */
const order = is.record({
  id: isFilledText,
  status: plainText,
  subjectType: plainText,
  subjectTitle: plainText,
  orderNo: plainText,
  paymentChannel: plainText,
  money: is.readBy((value) => money.require(recordOf(value), unreadable)),
  refundableRemainingMinor: plainCount,
  createdAt: plainTime,
  fulfillmentCompletedAt: plainTime,
  truthVerifiedAt: plainTime,
  settledAt: plainTime,
});

const invoice = is.record({
  id: isFilledText,
  orderId: plainText,
  status: plainText,
  itemName: plainText,
  invoiceRequestNo: plainText,
  issuerName: plainText,
  rejectionReason: plainText,
  netAmountMinor: plainCount,
  invoiceFileReference: plainText,
});

/** Its times are ready to be shown, and empty where there is none. */
export type ShownOrder = Checked<typeof order>;
export type ShownInvoice = Checked<typeof invoice>;

export const readShownOrder = (reply: unknown): ShownOrder => order.require(reply, unreadable);
export const readShownInvoice = (reply: unknown): ShownInvoice => invoice.require(reply, unreadable);

/**
 * Empty parts are dropped before joining, so no lone separator is left: 'a', '' and 'b' give 'a ·
 * b'.
 */
export const dotted = (...parts: string[]) => parts.filter(Boolean).join(' · ');

/**
 * `refunding` comes after the spread and so wins over a shared label of that name. A code without
 * a label is shown as it came.
 */
export const orderKicker = ({ status, subjectType }: ShownOrder) =>
  dotted(
    labelFor({ ...STATUS_LABELS.order, refunding: '退款处理中' }, status, status),
    labelFor(SUBJECTS, subjectType, subjectType),
  );

export const channelLabel = ({ paymentChannel }: ShownOrder) =>
  labelFor(CHANNELS, paymentChannel, paymentChannel);
/**
 * Unlike an order's status, a state without a label shows nothing here, not its raw code.
 */
export const invoiceStateLabel = ({ status }: ShownInvoice) => labelFor(INVOICE_STATES, status, '');

export const isPaid = ({ status }: { status: string }) =>
  status === 'paid' || status === 'partially_refunded';
