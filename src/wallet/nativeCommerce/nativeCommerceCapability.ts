/*
 * Turns the server's answer about selling a product into a capability that is either allowed with
 * a route or refused with a reason. `readNativeCommerceCapability` builds its result from checked
 * values, so further fields of the reply are dropped, and an answer that fits neither shape
 * throws. `allowsRoute` then compares an allowed answer with the route that a quote expects, and
 * the message function words the answer for the member.
 */
import { isOneOf } from '../../core/json';
import { NativeCommerceError } from './nativeCommerceError';
import {
  type NativeCommerceProduct,
  type NativeCommerceRoute,
  nativeCommerceProduct,
  nativeRecord,
} from './nativeCommerceQuote';

interface Asked extends NativeCommerceProduct {
  platform: 'wechat';
  clientPlatform: 'android';
  /** Whether the product is sold for diamonds, too. */
  virtualProduct: boolean;
}

/**
 * Testing `allowed` is enough for TypeScript to tell this from a refusal, whose route fields are
 * null.
 */
export interface AllowedCommerce extends Asked, NativeCommerceRoute {
  allowed: true;
  status: 'enabled';
  reasonCode: 'APP_READY';
  channel: 'wechat';
  paymentProduct: 'app';
}

const REFUSED_STATUSES = ['disabled', 'unsupported', 'merchant_unavailable'] as const;
const REFUSAL_REASONS = ['APP_NOT_READY', 'STORE_PAYMENT_REQUIRED', 'PRODUCT_UNAVAILABLE'] as const;

export interface RefusedCommerce extends Asked {
  allowed: false;
  channel: null;
  paymentProduct: null;
  collectionScene: null;
  providerMode: null;
  status: (typeof REFUSED_STATUSES)[number];
  reasonCode: (typeof REFUSAL_REASONS)[number];
}

/** Whether the server sells a product for WeChat money in this app, and who collects it. */
export type NativeCommerceCapability = AllowedCommerce | RefusedCommerce;

/**
 * Scene and mode must come from the same row: `platform_direct` with `wechat_partner` matches
 * none, and such a reply throws.
 */
const ROUTES: readonly NativeCommerceRoute[] = [
  { collectionScene: 'platform_direct', providerMode: 'wechat_direct' },
  { collectionScene: 'community_merchant', providerMode: 'wechat_partner' },
];

/**
 * A refusal must hold null in each of these. A field that is absent reads as undefined, so the
 * reply isn't taken as a refusal.
 */
const NO_ROUTE = ['channel', 'paymentProduct', 'collectionScene', 'providerMode'];

export function readNativeCommerceCapability(reply: unknown, asked: unknown): NativeCommerceCapability {
  const product = nativeCommerceProduct(asked);
  const { productType, communityId } = product;
  const record = nativeRecord(reply);
  const { virtualProduct, allowed, status, reasonCode } = record;
  const isPlan = productType === 'community_plan';
  // The reply must repeat what was asked. The community is compared for plans alone, and may be
  // absent at this point, which is enough for a refusal.
  if (
    record.platform !== 'wechat' ||
    record.clientPlatform !== 'android' ||
    record.productType !== productType ||
    record.productId !== product.productId ||
    typeof virtualProduct !== 'boolean' ||
    (productType === 'paid_post' && !virtualProduct) ||
    (isPlan && record.communityId !== undefined && record.communityId !== communityId)
  ) {
    throw new NativeCommerceError();
  }
  // Product fields are those that were asked for, so `communityId` is the caller's even if the
  // reply names another for a course.
  const answer = { ...product, platform: 'wechat', clientPlatform: 'android', virtualProduct } as const;

  if (allowed === true && status === 'enabled' && reasonCode === 'APP_READY') {
    const route = ROUTES.find(
      ({ collectionScene, providerMode }) =>
        collectionScene === record.collectionScene && providerMode === record.providerMode,
    );
    // An allowed plan needs more than the check above: the reply must name its community, and the
    // platform must be the collector.
    const planFits = record.communityId === communityId && route?.collectionScene === 'platform_direct';
    if (route && (!isPlan || planFits) && record.channel === 'wechat' && record.paymentProduct === 'app') {
      return { ...answer, allowed, status, reasonCode, channel: 'wechat', paymentProduct: 'app', ...route };
    }
  }
  // An allowed answer with a wrong route or channel falls through to here, is no refusal either,
  // and ends in the throw below.
  const isRefusal = allowed === false && NO_ROUTE.every((field) => record[field] === null);
  if (isRefusal && isOneOf(REFUSED_STATUSES, status) && isOneOf(REFUSAL_REASONS, reasonCode)) {
    const none = { channel: null, paymentProduct: null, collectionScene: null, providerMode: null };
    return { ...answer, allowed, ...none, status, reasonCode };
  }
  throw new NativeCommerceError();
}

/** Whether the product may be sold, with its money going this way. */
export const allowsRoute = (
  capability: NativeCommerceCapability | null,
  route: NativeCommerceRoute,
): boolean =>
  capability?.allowed === true &&
  capability.collectionScene === route.collectionScene &&
  capability.providerMode === route.providerMode;

/** What a purchase screen says of it; null where WeChat payments aren't open at all. */
export function nativeCommerceCapabilityMessage(capability: NativeCommerceCapability | null): string {
  if (!capability) return '应用内微信付款尚未开放，可先查看已有订单。';
  if (capability.allowed) return '已核对应用内微信付款条件；实际付款还需确认订单和收款方。';
  if (capability.reasonCode === 'STORE_PAYMENT_REQUIRED') {
    return '此发行渠道不支持此微信付款方式，请使用页面提供的其他方式。';
  }
  // After this, `APP_NOT_READY` is the one reason left, and it gets the last text.
  if (capability.reasonCode === 'PRODUCT_UNAVAILABLE') return '内容或购买资格已变化，请刷新后查看。';
  return '此内容暂未开放微信付款，请查看已有订单或选择其他已开放方式。';
}
