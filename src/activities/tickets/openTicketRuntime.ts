/*
 * Assembles the runtime of a ticket in two strengths: one whose gates the caller supplies, and one
 * that can only look. Both take their storage and platform access from the same phone ports, so
 * they read the same records.
 */
import { notifySessionExpiredFromExternal } from '../../core/api';
import {
  openNativeCommerceClient,
  phoneCommercePorts,
} from '../../wallet/nativeCommerce/openNativeCommerceClient';
import {
  type ActivityCashPurchaseOptions,
  createActivityCashPurchase,
  type TicketOnPage,
  type TicketRuntime,
} from './createActivityCashPurchase';
import {
  createAndroidPaidActivityRegistrationClient,
  paidRecoveryPorts,
} from './seat/createAndroidPaidActivityRegistrationClient';

type Conditions = Pick<
  ActivityCashPurchaseOptions,
  'isCurrent' | 'commerceReady' | 'writesAllowed' | 'onChange'
>;

/** The purchase of a ticket on this phone's storage, with its WeChat and the platform's server. */
export const openActivityCashPurchase = (ticket: TicketOnPage, conditions: Conditions) =>
  createActivityCashPurchase({
    ...ticket,
    ...phoneCommercePorts(),
    ...conditions,
    recovery: paidRecoveryPorts(),
  });

/** Finds out where a registration stands, and can neither register nor pay. */
export function openReadOnlyRuntime(ticket: TicketOnPage, isCurrent: () => boolean): TicketRuntime {
  // Serves as the gate for registering, creating orders, paying and the contract alike, so no
  // condition of the page can open one of them.
  const never = () => false;
  const member = {
    ...ticket,
    ...phoneCommercePorts(),
    isCurrent,
    // Looking still sends requests as the member, so an expired session can surface here and has
    // to lead to sign-in.
    onSessionExpired: () =>
      notifySessionExpiredFromExternal('登录已过期，请重新登录', 'ACTIVITY_REGISTRATION_SESSION_EXPIRED'),
  };
  return {
    registration: createAndroidPaidActivityRegistrationClient({ ...member, canRegister: never }),
    commerce: openNativeCommerceClient({
      ...member,
      canCreateOrders: never,
      canPay: never,
      isContractAvailable: never,
    }),
  };
}
