import type { OriginalBusinessOrder, OriginalPaymentOrder } from '../orders/originalOrderRecovery';
import type { NativeCommerceQuote } from './nativeCommerceQuote';
import type { NativePaymentReview } from './payment/nativePaymentState';

/** Where the one order of an account for a product stands. */
export interface NativeCommerceResult {
  /** Nothing was asked for on this phone; it was, but the server hasn't shown the order; or the order is known. */
  state: 'idle' | 'pending' | 'order_recorded';
  order: OriginalBusinessOrder | null;
  payment: OriginalPaymentOrder | null;
  canCreateNewOrder: false;
  /** Only community plans have it. */
  origin?: 'new_request' | 'original_request' | 'already_purchased';
  /** Only a payment that is ready to be confirmed has these two. */
  review?: NativePaymentReview;
  quote?: NativeCommerceQuote;
}

export const idleResult = (): NativeCommerceResult => ({
  state: 'idle',
  order: null,
  payment: null,
  canCreateNewOrder: false,
});

/** The result for a product that was asked for. Without an order it's pending. */
export function orderResult(
  { productType }: NativeCommerceQuote,
  order: OriginalBusinessOrder | null,
  payment: OriginalPaymentOrder | null = null,
  origin: NativeCommerceResult['origin'] = 'original_request',
): NativeCommerceResult {
  return {
    state: order ? 'order_recorded' : 'pending',
    order,
    payment,
    canCreateNewOrder: false,
    ...(productType === 'community_plan' && { origin }),
  };
}

export const awaitsPayment = ({ order }: NativeCommerceResult): boolean =>
  order?.status === 'pending_payment';
