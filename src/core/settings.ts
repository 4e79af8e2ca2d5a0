// The addresses and identities that a build is bound to. Expo fills in `process.env.EXPO_PUBLIC_…`
// while it bundles, so each name stands here in full. The defaults are the domestic release.

export const PRODUCTION_API_BASE =
  process.env.EXPO_PUBLIC_PRODUCTION_API_BASE || 'https://api.zentrova.example/api/v1';
export const PRODUCTION_WEB_ORIGIN =
  process.env.EXPO_PUBLIC_PRODUCTION_WEB_ORIGIN || 'https://www.zentrova.example';
export const TEST_API_BASE =
  process.env.EXPO_PUBLIC_TEST_API_BASE || 'https://test-api.zentrova.example/api/v1';
/** The test environment's site, where there is one. */
export const TEST_WEB_ORIGIN = process.env.EXPO_PUBLIC_TEST_WEB_ORIGIN ?? '';

/** The cloud vendor's domain, under which the endpoints and buckets of its object storage lie. */
export const OBJECT_STORAGE_DOMAIN = process.env.EXPO_PUBLIC_OBJECT_STORAGE_DOMAIN || 'aliyuncs.com';

/** A second vendor's, whose buckets may receive the materials of a real-name verification. */
export const COS_STORAGE_DOMAIN = process.env.EXPO_PUBLIC_COS_STORAGE_DOMAIN || 'myqcloud.com';

/** The platform's own WeChat Pay merchant and its application; native module and server hold the same. */
export const PLATFORM_MERCHANT_ID = process.env.EXPO_PUBLIC_PLATFORM_MERCHANT_ID || '1900000109';
export const WECHAT_APP_ID = process.env.EXPO_PUBLIC_WECHAT_APP_ID || 'wx0123456789abcdef';

/** Where WeChat Pay has a new merchant's owner sign. The app opens no other host for that. */
export const WECHAT_PAY_AUTHORIZATION_HOST =
  process.env.EXPO_PUBLIC_WECHAT_PAY_AUTHORIZATION_HOST || 'pay.weixin.qq.com';

/** What tells one build of the app from another, as it was written; `release/runtimeConfig.ts` reads it. */
export const BUILD_SETTINGS = {
  appEnvironment: process.env.EXPO_PUBLIC_APP_ENVIRONMENT ?? 'production',
  androidDistribution: process.env.EXPO_PUBLIC_ANDROID_DISTRIBUTION ?? 'domestic',
  domesticPaymentChannel: process.env.EXPO_PUBLIC_DOMESTIC_PAYMENT_CHANNEL ?? 'wechat',
  mobileAcceptanceMode: process.env.EXPO_PUBLIC_MOBILE_ACCEPTANCE_MODE ?? 'production',
  financialReleaseIntent: process.env.EXPO_PUBLIC_FINANCIAL_RELEASE_INTENT ?? 'production_finance',
  apiUrl: process.env.EXPO_PUBLIC_API_URL ?? PRODUCTION_API_BASE,
  webUrl: process.env.EXPO_PUBLIC_WEB_URL ?? PRODUCTION_WEB_ORIGIN,
};

/** "true" opens an entry for writing; with anything else its screen can only be read. */
export const BUSINESS_ENTRY_SETTINGS = {
  creation: process.env.EXPO_PUBLIC_ANDROID_CREATION ?? 'true',
  activityDraft: process.env.EXPO_PUBLIC_ANDROID_ACTIVITY_DRAFT ?? 'true',
  activityOrganizer: process.env.EXPO_PUBLIC_ANDROID_ACTIVITY_ORGANIZER ?? 'true',
  assets: process.env.EXPO_PUBLIC_ANDROID_ASSETS ?? 'true',
  videoDuration: process.env.EXPO_PUBLIC_ANDROID_VIDEO_DURATION ?? 'true',
  videoBinding: process.env.EXPO_PUBLIC_ANDROID_VIDEO_BINDING ?? 'true',
  consumerInvoice: process.env.EXPO_PUBLIC_ANDROID_CONSUMER_INVOICE ?? 'true',
  merchantApplication: process.env.EXPO_PUBLIC_ANDROID_MERCHANT_APPLICATION ?? 'true',
  merchantInvoices: process.env.EXPO_PUBLIC_ANDROID_MERCHANT_INVOICES ?? 'true',
};

/** Whether an owner can open a refund and look up a decision, and whether they can send one. */
export const OWNER_REFUND_SETTINGS = {
  recovery: process.env.EXPO_PUBLIC_ANDROID_OWNER_REFUND_RECOVERY ?? 'true',
  decisions: process.env.EXPO_PUBLIC_ANDROID_OWNER_REFUND_DECISIONS ?? 'true',
};
