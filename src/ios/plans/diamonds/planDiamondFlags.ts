/*
 * Tells which parts of the diamond purchase are open right now: buying, asking for a result and
 * closing a key. The answer is worked out anew on each call, and the switches are independent of
 * each other, so recovery can stay open while buying is shut.
 */
import { API_URL } from '../../../core/api';
import { shutFlag } from '../../../core/release/shutFlag';
import { shutPaths } from '../../../platform/shutPaths';
import { selectIOSFormalWalletMode } from '../../store/diamondScopes';

export type PlanDiamondFlags = Record<'purchase' | 'recovery' | 'resolution', boolean>;

const purchaseEnabled = shutFlag('communityPlanDiamondPurchaseEnabled');
const recoveryEnabled = shutFlag('communityPlanDiamondRecoveryEnabled');
const resolutionEnabled = shutFlag('communityPlanDiamondResolutionEnabled');

/** Nothing opens in a build without the real wallet. */
export function communityPlanDiamondFlags(): PlanDiamondFlags {
  const { platform, walletMode } = shutPaths.modes();
  // Platform, API address and wallet mode are judged together, and a null mode shuts all three
  // flags whatever their switches say.
  const isFormal = selectIOSFormalWalletMode(platform, API_URL, walletMode, 'production') !== null;
  return {
    purchase: isFormal && purchaseEnabled(),
    recovery: isFormal && recoveryEnabled(),
    resolution: isFormal && resolutionEnabled(),
  };
}
