/*
 * Checks the reply for one order and turns an accepted order, or a failed request, into the
 * Chinese text of its page. The reader compares the reply with the requested id, the presentation
 * then picks amount, method and notice from status, medium and channel, and failures have a
 * function of their own. Values without a label get wording that leaves the matter open instead of
 * an error.
 */
import { isDateTime } from '../../core/dateTime';
import { isUuidText } from '../../core/ids';
import { isSafeInteger } from '../../core/json';
import { labelFor } from '../../core/labels';
import { androidStatusLabel } from '../../core/messages/mobileErrorMessage';
import { yuanText } from '../../core/money';
import { fieldsOf } from '../../core/request/apiError';
import { androidRequestErrorMessage } from '../../core/request/errorMessages';
import { isDisplayText } from '../../core/text';
import { type ConsumerOrder, readAndroidConsumerOrder } from './consumerOrder';

/**
 * Returns the text as it came, without changing letter case, so later comparisons of ids are
 * exact.
 */
export function androidOrderId(value: unknown): string {
  if (!isUuidText(value)) throw new Error('订单编号无效，请返回订单列表重新查看');
  return value;
}

/** The order that was asked for, with nothing in it that could show another name than it holds. */
export function readAndroidOrderDetail(
  reply: unknown,
  accountId: string,
  requestedId: string,
): ConsumerOrder {
  // Comes first so that a malformed id gets its own message and not the one for a doubtful reply.
  androidOrderId(requestedId);
  const order = readAndroidConsumerOrder(reply, accountId);
  // A missing payee goes through the same checks as an empty name. A name with outer spaces is
  // refused, not trimmed.
  const payee = order.payee?.displayName ?? '';
  if (
    order.id !== requestedId ||
    !isDateTime(order.createdAt) ||
    !isDisplayText(order.subjectTitle, 500) ||
    !isDisplayText(payee, 120) ||
    payee !== payee.trim()
  ) {
    throw new Error('原订单信息暂时无法核对，请重新查询');
  }
  return order;
}

export const androidOrderStatus = (status: unknown): string => androidStatusLabel('order', status);

const CHANNELS = {
  huawei_iap: '华为应用内购买',
  wechat: '微信支付',
  alipay: '支付宝',
  apple_iap: 'Apple 应用内购买',
  google_play: 'Google Play 应用内购买',
};

const ENDED = '原订单已结束，不会自动创建替代订单。';
/**
 * Keyed by order status; a status without an entry gets the fallback given to `labelFor` below.
 */
const NOTICES = {
  pending_payment: '这笔订单尚未确认付款。取消或返回不代表支付失败，请勿重复付款。',
  paid: '原订单已支付。内容或权益尚未更新时，请先刷新，不要再次付款。',
  partially_refunded: '原订单已有部分退款，退款金额和到账情况请以原记录为准。',
  refunded: '原订单已记录退款，不代表银行或支付账户已到账。',
  cancelled: ENDED,
  closed: ENDED,
};

/** How an order was or is to be paid, in the words that its page shows. */
export interface OrderPaymentPresentation {
  statusLabel: string;
  amountTitle: string;
  amount: string;
  method: string;
  notice: string;
}

export function androidOrderPaymentPresentation(order: ConsumerOrder): OrderPaymentPresentation {
  const { status, medium, diamondAmount, money, paymentChannel } = order;
  // Each entry is a text or false. Zero passes the check and gives a non-empty text, so the `||`
  // below doesn't mistake it for a missing amount.
  const amounts = {
    diamond: isSafeInteger(diamondAmount, 0) && `${diamondAmount} 钻`,
    rmb: isSafeInteger(money.paidMinor, 0) && yuanText(money.paidMinor),
  };
  const unnamed = medium === 'rmb' ? '人民币支付，具体方式以原付款记录为准' : '待确认';
  // Without a medium the amount stays 待确认 even if `paidMinor` is there, because nothing says which
  // of the two amounts applies.
  return {
    statusLabel: androidOrderStatus(status),
    amountTitle: '原订单金额',
    amount: (medium && amounts[medium]) || '待确认',
    method: medium === 'diamond' ? '钻石支付' : labelFor(CHANNELS, paymentChannel, unnamed),
    notice: labelFor(NOTICES, status, '原订单状态尚未确认，请稍后重新查询，先不要再次付款。'),
  };
}

/**
 * Only 404 and 403 have wording of their own here. The rest goes to the shared messages, and an
 * error without fields, such as null, ends at the fallback.
 */
export function androidOrderDetailError(error: unknown): string {
  const { status, code } = fieldsOf(error);
  if (status === 404) return '暂时找不到这笔原订单，请返回订单列表核对，不要重新付款。';
  if (status === 403) return '当前账号无权查看这笔订单，请返回订单列表核对。';
  return androidRequestErrorMessage({
    path: '/orders/original',
    method: 'GET',
    status,
    code,
    fallback: '订单详情暂时无法读取，请重新查询；先不要再次付款。',
  });
}
