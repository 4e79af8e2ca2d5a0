/*
 * Builds the client that orders and pays through WeChat on this phone. The device and the build
 * supply the ports, and the caller supplies the account, its token and the permission checks.
 */
import { apiRequest, notifySessionExpiredFromExternal } from '../../core/api';
import { optionalWechatNativePort } from '../../core/finance/wechatPay';
import { uuid } from '../../core/ids';
import { runtimeConfig } from '../../core/release/runtimeConfig';
import { securePaymentStorage } from '../../core/session/sessionStorage';
import {
  createAndroidNativeCommerceClient,
  type NativeCommerceClient,
  type NativeCommerceContext,
} from './createAndroidNativeCommerceClient';

/** What a commerce client takes from this phone and this build. */
export const phoneCommercePorts = () => ({
  distribution: runtimeConfig.androidDistribution,
  request: apiRequest,
  storage: securePaymentStorage,
  newKey: uuid,
  native: optionalWechatNativePort(),
  onSessionExpired: notifySessionExpiredFromExternal,
});

/**
 * What the ports don't cover has to be given; a port may be given too.
 */
export type MemberCommerce = Omit<NativeCommerceContext, keyof ReturnType<typeof phoneCommercePorts>> &
  Partial<NativeCommerceContext>;

/**
 * The member's fields are spread last, so a port among them replaces the phone's own, as `request`
 * does in the panel's tests.
 */
export const openNativeCommerceClient = (member: MemberCommerce): NativeCommerceClient =>
  createAndroidNativeCommerceClient({ ...phoneCommercePorts(), ...member });
