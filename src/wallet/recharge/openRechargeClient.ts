import { apiRequest, notifySessionExpiredFromExternal } from '../../core/api';
import { uuid } from '../../core/ids';
import { androidProductionBusinessEnabled } from '../../core/release/flags';
import { securePaymentStorage } from '../../core/session/sessionStorage';
import { appLifecycle } from '../../platform/appLifecycle';
import { createAndroidOriginalOrderRecovery } from '../orders/originalOrderRecovery';
import {
  createDomesticRechargeClient,
  type DomesticRechargeClient,
  type RechargeContext,
} from './createDomesticRechargeClient';
import { createAndroidDiamondPurchaseRecovery } from './recovery/diamondPurchaseRecovery';

export type MemberRecharge = Pick<
  RechargeContext,
  'accountId' | 'token' | 'isCurrent' | 'canTransact' | 'native'
>;

/** The recharge client of a signed-in member, on this phone's storage and the platform's server. */
export function openRechargeClient(member: MemberRecharge): DomesticRechargeClient {
  const session = {
    ...member,
    distribution: 'domestic',
    request: apiRequest,
    onSessionExpired: notifySessionExpiredFromExternal,
  };
  const lookup = {
    ...session,
    isContractAvailable: () => androidProductionBusinessEnabled && appLifecycle.state() === 'active',
  };
  return createDomesticRechargeClient({
    ...session,
    storage: securePaymentStorage,
    newKey: uuid,
    purchaseRecovery: createAndroidDiamondPurchaseRecovery(lookup),
    originalOrderRecovery: createAndroidOriginalOrderRecovery(lookup),
  });
}
