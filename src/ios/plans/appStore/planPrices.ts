import { yuanToFen } from '../../../core/money';
import { type Checked, is } from '../../../core/shape';
import type { StoreProduct } from '../../../platform/ports';
import { demand } from './CommunityPlanPurchaseError';

export const productId = is.matching(/^[\w.-]{1,255}$/);
export const productKind = is.oneOf(['consumable', 'non-renewing-subscription']);

const money = is
  .record({ listPriceMinor: is.integer(1), discountMinor: is.integer(0), paidMinor: is.integer(1) })
  .where(({ listPriceMinor, discountMinor, paidMinor }) => listPriceMinor - discountMinor === paidMinor);

/** A shape would copy these three fields only, and the journal keeps all of an order's money. */
export const isExactOrderPrice = (value: unknown): value is Checked<typeof money> =>
  money.read(value) !== null;

/** The store's price in fen, by its shortest decimal text: nothing is rounded. */
export function cnyMinorUnits({ currency, price }: StoreProduct): number {
  const minor = currency === 'CNY' && typeof price === 'number' ? yuanToFen(String(price), { min: 1 }) : null;
  demand(minor, 'price');
  return minor;
}
