import { isRecord, isSafeInteger, type JsonRecord } from '../json';
import { serverNow } from '../serverClock';

export const HUAWEI_BUSINESS_IAP_VERSION = 'huawei-business-iap-v1';

export const HUAWEI_BUSINESS_IAP_ROUTES = Object.freeze({
  capabilities: '/commerce/huawei-iap/capabilities',
  prepare: '/orders',
  recovery: '/commerce/huawei-iap/recovery',
  recoveryByOrder: '/commerce/huawei-iap/orders/:orderId',
  confirm: '/orders/:orderId/huawei-iap/confirm',
});

export const HUAWEI_BUSINESS_PRODUCTS = Object.freeze({
  community_plan: Object.freeze({ productType: 3, minimumApiLevel: 14, renewable: false }),
  creation_code: Object.freeze({ productType: 0, minimumApiLevel: 12, renewable: false }),
});

export const HUAWEI_BUSINESS_REVOCATION_POLICY = Object.freeze({
  creationCode: Object.freeze({
    unactivated: 'freeze',
    activated: 'keep_community_available_manual_review',
    deleteCommunity: false,
    userRefundAllowed: false,
  }),
  annualPlan: 'revoke_original_order_entitlement_only',
});

export const HUAWEI_BUSINESS_QUOTE_RULES = Object.freeze({
  revisionIdentifies: 'complete_quote_snapshot',
  expiryStableForRevision: true,
  onChange: 'display_and_reconfirm',
  onExpiry: 'refresh_display_and_reconfirm',
});

const QUOTE_FIELDS = [
  'source',
  'applicationId',
  'environment',
  'subjectType',
  'subjectId',
  'communityId',
  'productId',
  'productType',
  'currency',
  'priceMinor',
  'quoteRevision',
  'quoteExpiresAt',
];

const isText = (value: unknown): value is string => typeof value === 'string' && value !== '';

function isActive(quote: JsonRecord, now: number): boolean {
  return (
    quote.source === 'approved_server_mapping' &&
    quote.currency === 'CNY' &&
    isText(quote.productId) &&
    isText(quote.quoteRevision) &&
    isSafeInteger(quote.priceMinor, 1) &&
    Number.isFinite(now) &&
    isText(quote.quoteExpiresAt) &&
    Date.parse(quote.quoteExpiresAt) > now
  );
}

/** Whether the quote that the user agreed to is still the server's, unchanged and unexpired. */
export function sameActiveHuaweiBusinessQuote(held: unknown, fresh: unknown, now = serverNow()): boolean {
  return (
    isRecord(held) &&
    isRecord(fresh) &&
    isActive(fresh, now) &&
    QUOTE_FIELDS.every((field) => held[field] === fresh[field])
  );
}
