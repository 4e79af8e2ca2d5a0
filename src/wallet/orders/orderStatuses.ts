/**
 * The statuses recovery accepts; `as const` lets a type derive from them.
 */
export const ORDER_STATUSES = [
  'pending_payment',
  'paid',
  'partially_refunded',
  'refunded',
  'cancelled',
  'closed',
] as const;
