import { isOneOf, type JsonRecord } from '../core/json';

export const PAYMENT_ORDER_STATUSES = [
  'created',
  'paying',
  'paid_unsettled',
  'settled',
  'partially_refunded',
  'refunded',
  'closed',
  'failed',
] as const;
export type PaymentOrderStatus = (typeof PAYMENT_ORDER_STATUSES)[number];

/** Whether a payment order can still be paid, or closed. */
export const isOpenPayment = ({ status }: { status: PaymentOrderStatus }): boolean =>
  status === 'created' || status === 'paying';

const APP_PAYMENT = {
  provider: 'wechat',
  channel: 'wechat',
  terminal: 'android',
  paymentProduct: 'app',
  currency: 'CNY',
};

/** Whether a payment order is paid in this app's WeChat, and is in all these fields the expected one. */
export const isAppPayment = (payment: JsonRecord, expected: JsonRecord): boolean =>
  Object.entries({ ...APP_PAYMENT, ...expected }).every(([field, value]) => payment[field] === value);

/** Whether WeChat's answer to a query or a closing is about this amount. */
export const isProviderResultFor = (
  { currency, amountMinor, status }: JsonRecord,
  expectedMinor: number,
): boolean =>
  currency === 'CNY' &&
  amountMinor === expectedMinor &&
  isOneOf(['pending', 'success', 'closed', 'revoked', 'unknown'], status);
