import type { WechatNativeInspection } from '../../core/finance/wechatPay';
import { isSafeInteger } from '../../core/json';
import { allowsRoute, type NativeCommerceCapability } from './nativeCommerceCapability';
import { type NativeCommerceProduct, nativeRecord } from './nativeCommerceQuote';
import { readNativePaymentPayee } from './payment/nativePaymentState';

// Courses and tickets are sold by a community's merchant. Their purchases wrap the commerce client's `request`
// and look at each reply with these, before the client does.

export const canWechatPay = (inspection: WechatNativeInspection | null | undefined): boolean =>
  inspection?.ready === true && inspection.installed === true && inspection.paymentSupported === true;

export const isCapabilityRequest = (path: string): boolean => path.startsWith('/commerce/app-capabilities?');

/** Whether the community's merchant may collect for the product. A course must also be a virtual product. */
export const isMerchantCapability = (capability: NativeCommerceCapability | null): boolean =>
  allowsRoute(capability, { collectionScene: 'community_merchant', providerMode: 'wechat_partner' }) &&
  (capability?.productType !== 'course' || capability.virtualProduct);

export interface MerchantSale {
  /** What is being bought. While that isn't known, no order fits. */
  product: NativeCommerceProduct | null;
  /** The price on the page, which a new order must have. */
  priceMinor: number;
  /** The amount that earlier orders must have too. Without it, they may have any. */
  paidMinor?: number;
}

function isMerchantOrder(value: unknown, sale: MerchantSale, isNew: boolean): boolean {
  const order = nativeRecord(value);
  const { paidMinor } = nativeRecord(order.money);
  const { product } = sale;
  return (
    readNativePaymentPayee(order.payee).type === 'merchant' &&
    product !== null &&
    order.subjectType === product.productType &&
    order.subjectId === product.productId &&
    order.communityId === product.communityId &&
    order.currency === 'CNY' &&
    order.minorUnitScale === 100 &&
    isSafeInteger(paidMinor, 1) &&
    paidMinor === (sale.paidMinor ?? paidMinor) &&
    (!isNew || paidMinor === sale.priceMinor)
  );
}

/**
 * Whether the order in the reply to `path`, if it holds one, is the merchant's for this sale. A malformed order
 * throws a `NativeCommerceError`.
 */
export function fitsMerchantSale(path: string, reply: unknown, sale: MerchantSale): boolean {
  if (path === '/commerce/app-orders') return isMerchantOrder(nativeRecord(reply).order, sale, true);
  if (path.startsWith('/orders/mine/recovery?')) {
    const { order = null } = nativeRecord(reply);
    return order === null || isMerchantOrder(order, sale, false);
  }
  return !/^\/orders\/[^/?]+$/.test(path) || isMerchantOrder(reply, sale, false);
}
