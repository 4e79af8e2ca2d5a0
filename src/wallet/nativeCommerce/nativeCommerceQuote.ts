/*
 * Defines what can be bought and checks values of unknown shape before they count as a product or
 * a quote. `nativeCommerceProduct` tolerates further fields and returns a copy without them, while
 * `nativeCommerceQuote` refuses field names that it doesn't know. A quote passes the product check
 * first, then those of its amount, route and product-specific fields, and is copied in one fixed
 * field order.
 */
import { isUuidText } from '../../core/ids';
import { isOneOf, isRecord, isSafeInteger, type JsonRecord } from '../../core/json';
import { NativeCommerceError } from './nativeCommerceError';

/**
 * The type below is derived from this list, so a new entry is accepted by the type and by the
 * check in `nativeCommerceProduct` at once.
 */
export const NATIVE_PRODUCT_TYPES = [
  'course',
  'paid_post',
  'activity_registration',
  'creation_code',
  'community_membership',
  'resource_package',
  'community_plan',
  'diamond',
] as const;
export type NativeProductType = (typeof NATIVE_PRODUCT_TYPES)[number];

export interface NativeCommerceProduct {
  productType: NativeProductType;
  productId: string;
  communityId?: string;
}

/** What a purchase screen sells, at the price that the member was shown. */
export interface NativeCommerceChoice extends NativeCommerceProduct {
  /**
   * A whole number of minor units, at least 1. At the scale of 100 that merchant orders must have,
   * 1990 is 19.90 CNY.
   */
  expectedAmountMinor: number;
  /** The offer of a paid post. */
  expectedOfferId?: string;
  creationCodeNonRefundableAccepted?: boolean;
  communityAgreementAccepted?: boolean;
}

/** Who collects the money: the platform itself, or a community's merchant through it. */
export interface NativeCommerceRoute {
  collectionScene: 'platform_direct' | 'community_merchant';
  providerMode: 'wechat_direct' | 'wechat_partner';
}

export type NativeCommerceQuote = NativeCommerceChoice & NativeCommerceRoute;

/**
 * Gives the payee type that an order lookup expects, so `community_merchant` becomes `merchant`.
 */
export const payeeTypeOf = ({ collectionScene }: NativeCommerceRoute) =>
  collectionScene === 'platform_direct' ? 'official' : 'merchant';

const PRODUCT_FIELDS = ['productType', 'productId', 'communityId'];
/** Quotes are compared as JSON text, so this order is part of the stored format. */
const QUOTE_FIELDS = [
  ...PRODUCT_FIELDS,
  'expectedAmountMinor',
  'expectedOfferId',
  'collectionScene',
  'providerMode',
  'creationCodeNonRefundableAccepted',
  'communityAgreementAccepted',
];

/**
 * The copy follows the order of `fields`, not that of the record: `productId` given before
 * `productType` comes out after it. Undefined fields are left out, so they can't make two equal
 * quotes differ.
 */
function copyOf(record: JsonRecord, fields: readonly string[]): JsonRecord {
  const given = fields.filter((field) => record[field] !== undefined);
  return Object.fromEntries(given.map((field) => [field, record[field]]));
}

export function nativeRecord(value: unknown): JsonRecord {
  if (!isRecord(value)) throw new NativeCommerceError();
  return value;
}

export function nativeCommerceProduct(value: unknown): NativeCommerceProduct {
  const product = copyOf(nativeRecord(value), PRODUCT_FIELDS);
  const { productType, productId, communityId } = product;
  // A plan must name its community. Other products may go without one, but a community that is
  // given must be a UUID.
  if (
    !isOneOf(NATIVE_PRODUCT_TYPES, productType) ||
    !isUuidText(productId) ||
    !(communityId === undefined ? productType !== 'community_plan' : isUuidText(communityId))
  ) {
    throw new NativeCommerceError();
  }
  return product as unknown as NativeCommerceProduct;
}

/** Community plans and what belongs to no community are sold by the platform itself. */
export function matchesNativeCommerceRoute(
  { productType, communityId }: NativeCommerceProduct,
  collectionScene: unknown,
  providerMode: unknown,
): boolean {
  const byPlatform = collectionScene === 'platform_direct' && providerMode === 'wechat_direct';
  const byMerchant = collectionScene === 'community_merchant' && providerMode === 'wechat_partner';
  // Must come before the general rule, which would send a plan to the merchant because it has a
  // community.
  if (productType === 'community_plan') return byPlatform && communityId !== undefined;
  return communityId === undefined ? byPlatform : byMerchant;
}

export function nativeCommerceQuote(value: unknown): NativeCommerceQuote {
  const product = nativeCommerceProduct(value);
  const quote = value as JsonRecord;
  // A field passes when it is undefined, or when it sits on its own product type with a fitting
  // value. A course with `expectedOfferId` is therefore refused.
  const belongs = (field: string, productType: string, fits: (value: unknown) => boolean) =>
    quote[field] === undefined || (product.productType === productType && fits(quote[field]));
  const isBoolean = (accepted: unknown) => typeof accepted === 'boolean';
  // `Object.keys` also lists fields set to undefined, so an unknown name is refused even without a
  // value.
  if (
    !Object.keys(quote).every((field) => QUOTE_FIELDS.includes(field)) ||
    !isSafeInteger(quote.expectedAmountMinor, 1) ||
    !matchesNativeCommerceRoute(product, quote.collectionScene, quote.providerMode) ||
    !belongs('expectedOfferId', 'paid_post', () => true) ||
    !belongs('creationCodeNonRefundableAccepted', 'creation_code', isBoolean) ||
    !belongs('communityAgreementAccepted', 'community_membership', isBoolean)
  ) {
    throw new NativeCommerceError('订单金额或收款信息已变化，请重新查看');
  }
  // The check above lets any offer id of a paid post through, so that a missing or malformed one
  // gets this message of its own.
  if (product.productType === 'paid_post' && !isUuidText(quote.expectedOfferId)) {
    throw new NativeCommerceError('内容报价已变化，请重新查看');
  }
  return copyOf(quote, QUOTE_FIELDS) as unknown as NativeCommerceQuote;
}
