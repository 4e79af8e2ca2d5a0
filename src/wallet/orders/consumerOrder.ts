import { isOneOf, isRecord, isSafeInteger, recordOf } from '../../core/json';
import { isFilledText } from '../../core/text';

const PAYMENT_CHANNELS = ['wechat', 'alipay', 'apple_iap', 'google_play', 'huawei_iap'] as const;
const MEDIA = ['rmb', 'diamond'] as const;
const PAYEE_TYPES = ['official', 'merchant', 'unconfirmed'] as const;

export interface OrderPayee {
  type: (typeof PAYEE_TYPES)[number];
  displayName: string;
}

/** An order as its buyer sees it. */
export interface ConsumerOrder {
  id: string;
  orderNo: string;
  subjectTitle: string;
  status: string;
  createdAt: string;
  /** What was paid, or is to be paid, in fen. */
  money: { paidMinor: number };
  paymentChannel?: (typeof PAYMENT_CHANNELS)[number];
  medium?: (typeof MEDIA)[number];
  diamondAmount?: number;
  payee?: OrderPayee;
}

function readPayee(value: unknown): OrderPayee | undefined {
  const { type, displayName } = recordOf(value);
  return isOneOf(PAYEE_TYPES, type) && isFilledText(displayName) ? { type, displayName } : undefined;
}

export function readAndroidConsumerOrder(value: unknown, accountId: string): ConsumerOrder {
  if (!isRecord(value)) throw new Error('订单数据格式无效');
  const hasBuyer = Object.hasOwn(value, 'buyerUserId');
  if (hasBuyer && value.buyerUserId !== accountId) throw new Error('订单账户归属不匹配');
  const payee = readPayee(value.payee);
  if (!hasBuyer && !payee) throw new Error('订单消费者信息未确认');

  const { id, orderNo, subjectTitle, status, createdAt, money, paymentChannel, medium, diamondAmount } =
    value;
  if (
    !isFilledText(id) ||
    !isFilledText(orderNo) ||
    !isFilledText(subjectTitle) ||
    !isFilledText(status) ||
    !isFilledText(createdAt) ||
    !isRecord(money) ||
    !isSafeInteger(money.paidMinor, 0)
  ) {
    throw new Error('订单数据格式无效');
  }
  return {
    id,
    orderNo,
    subjectTitle,
    status,
    createdAt,
    money: { paidMinor: money.paidMinor },
    ...(isOneOf(PAYMENT_CHANNELS, paymentChannel) && { paymentChannel }),
    ...(isOneOf(MEDIA, medium) && { medium }),
    ...(isSafeInteger(diamondAmount, 0) && { diamondAmount }),
    ...(payee && { payee }),
  };
}
