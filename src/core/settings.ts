// The addresses and identities that a build is bound to. Expo fills in `process.env.EXPO_PUBLIC_…`
// while it bundles, so each name stands here in full. The defaults are the domestic release.

export const PRODUCTION_API_BASE =
  process.env.EXPO_PUBLIC_PRODUCTION_API_BASE || 'https://api.zentrova.example/api/v1';
export const PRODUCTION_WEB_ORIGIN =
  process.env.EXPO_PUBLIC_PRODUCTION_WEB_ORIGIN || 'https://www.zentrova.example';

/** The platform's own WeChat Pay merchant and its application; native module and server hold the same. */
export const PLATFORM_MERCHANT_ID = process.env.EXPO_PUBLIC_PLATFORM_MERCHANT_ID || '1900000109';
export const WECHAT_APP_ID = process.env.EXPO_PUBLIC_WECHAT_APP_ID || 'wx0123456789abcdef';
