/*
 * Holds the switch for App Store plan purchases and the rule for the builds that may turn it on.
 * The rule compares strictly, so the switch value must be the text 'true' and a boolean true
 * doesn't count.
 */
import { shutFlag } from '../../../core/release/shutFlag';
import { PRODUCTION_API_BASE } from '../../../core/settings';

export const iosCommunityPlanPurchaseEnabled = shutFlag('iosCommunityPlanPurchaseEnabled');

/** Which builds may switch it on. */
export const allowsIOSCommunityPlanPurchase = (
  platform: unknown,
  appEnvironment: unknown,
  apiUrl: unknown,
  storeMode: unknown,
  switchValue: unknown,
): boolean =>
  platform === 'ios' &&
  appEnvironment === 'production' &&
  apiUrl === PRODUCTION_API_BASE &&
  (storeMode === 'disabled' || storeMode === 'production') &&
  switchValue === 'true';
