import { areDistinct } from '../../../core/areDistinct';
import { yuanToFen } from '../../../core/money';
import { type Checked, is } from '../../../core/shape';
import type { StoreProduct } from '../../../platform/ports';
import { isAppStoreProductId, isPlainText, isStoreUuid } from '../storeValues';
import { type ApplePurchaseV2Context, echoOf, unconfirmed } from './checkoutContext';

export const STORE_ENVIRONMENTS = ['production', 'sandbox'] as const;
export type StoreEnvironment = (typeof STORE_ENVIRONMENTS)[number];

export const plainText = (max: number) => is.text(1, max).where(isPlainText);
export const environmentList = is.list(is.oneOf(STORE_ENVIRONMENTS), 1, 2).where(areDistinct);

/** Where test purchases are booked, apart from all that is real. */
export const sandboxWallet = {
  namespace: is.equal('account_sandbox'),
  walletEnvironment: is.equal('apple_sandbox'),
  productionTransactionsEnabled: is.equal(false),
};
const permissions = { canCreateNewPurchase: is.boolean, canReconcileOriginal: is.boolean };

const policyOf = (context: ApplePurchaseV2Context) =>
  is.record({
    ...echoOf(context),
    ...permissions,
    production: is.record({
      namespace: is.equal('diamond_purchase'),
      walletEnvironment: is.equal('production'),
      ...permissions,
    }),
    sandbox: is.record({
      ...sandboxWallet,
      ...permissions,
      reviewEntitlementsEnabled: is.boolean,
      reviewResourceIds: is.list(plainText(128), 0, 100).where(areDistinct),
    }),
  });

const quoteFields = {
  version: is.equal(2),
  packId: isStoreUuid,
  name: plainText(1000),
  productId: is.either(isAppStoreProductId).where((id) => !id.startsWith('dev.')),
  quantity: is.equal(1),
  currency: is.equal('CNY'),
  priceMinor: is.integer(1),
  diamondAmount: is.integer(1),
};
export const quote = is.record(quoteFields);
const pack = is.record({ ...quoteFields, allowedStoreEnvironments: environmentList });

export type ApplePurchasePolicyV2 = Checked<typeof policyOf>;
export type ApplePurchaseV2Quote = Checked<typeof quote>;
export type ApplePurchaseV2Pack = Checked<typeof pack>;
export type ApplePurchaseV2Catalog = ReturnType<typeof readApplePurchaseV2Catalog>;

export const readApplePurchasePolicyV2 = (value: unknown, context: ApplePurchaseV2Context) =>
  policyOf(context).require(value, unconfirmed);

export const readApplePurchaseV2Quote = (value: unknown) => quote.require(value, unconfirmed);

export function readApplePurchaseV2Catalog(value: unknown, context: ApplePurchaseV2Context) {
  const packs = is
    .list(pack, 0, 100)
    .where((all) => areDistinct(all.map(({ packId }) => packId)))
    .where((all) => areDistinct(all.map(({ productId }) => productId)));
  return is.record({ ...echoOf(context), policy: policyOf(context), packs }).require(value, unconfirmed);
}

/** Nothing is sold that couldn't be settled afterwards. */
export const sells = (rules: { canCreateNewPurchase: boolean; canReconcileOriginal: boolean }) =>
  rules.canCreateNewPurchase && rules.canReconcileOriginal;

export const canCreateApplePurchaseV2 = (
  policy: ApplePurchasePolicyV2,
  environments: readonly StoreEnvironment[] = STORE_ENVIRONMENTS,
) => sells(policy) && environments.some((environment) => sells(policy[environment]));

/** Only a bound intent has an environment. Any other may still be settled in either. */
export function canReconcileApplePurchaseV2(
  policy: ApplePurchasePolicyV2,
  intent?: { storeEnvironment: StoreEnvironment | null } | null,
): boolean {
  const environments = intent?.storeEnvironment ? [intent.storeEnvironment] : STORE_ENVIRONMENTS;
  return policy.canReconcileOriginal && environments.some((name) => policy[name].canReconcileOriginal);
}

export type PricedProduct = Pick<StoreProduct, 'id' | 'displayPrice' | 'price' | 'currency'>;

/** From the decimal text, since 19.9 × 100 isn't 1990. */
const fenOf = (price: unknown) => (typeof price === 'number' ? yuanToFen(String(price)) : null);

/** The store's price text of each pack for which the store asks exactly what the server does. */
export function quotedStorePrices(packs: ApplePurchaseV2Pack[], products: PricedProduct[]) {
  const prices = new Map<string, string>();
  for (const { productId, currency, priceMinor } of packs) {
    const [product, second] = products.filter(({ id }) => id === productId);
    const agrees = product?.currency === currency && fenOf(product.price) === priceMinor;
    if (agrees && !second && product.displayPrice.trim()) prices.set(productId, product.displayPrice);
  }
  return prices;
}
