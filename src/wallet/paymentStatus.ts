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

/** The value when it is one of the list. */
export function oneOf<T extends string>(known: readonly T[], value: unknown): T | undefined {
  return known.find((each) => each === value);
}
