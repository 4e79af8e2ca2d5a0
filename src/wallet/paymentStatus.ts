/**
 * Lists the statuses of a payment order and derives their type.
 */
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
