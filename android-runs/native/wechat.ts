import { PLATFORM_MERCHANT_ID, WECHAT_APP_ID } from '../../src/core/settings';

/** Enough of the owner's module for a payment to be offered. Paying is walked in the journeys. */
export const wechatModules = {
  ZtvWechatAppPay: {
    inspect: async () => ({
      ready: true,
      installed: true,
      paymentSupported: true,
      binding: { appId: WECHAT_APP_ID, merchantId: PLATFORM_MERCHANT_ID },
    }),
    open: () => Promise.reject(new Error('This phone has no cashier.')),
  },
};
