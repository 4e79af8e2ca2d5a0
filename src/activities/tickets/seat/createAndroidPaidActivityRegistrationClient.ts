/*
 * Connects the paid registration client to this phone's recovery ports, which are made for one
 * server address and app environment. Registering needs both the ports to be enabled and the
 * caller's consent.
 */
import { API_URL } from '../../../core/api';
import { runtimeConfig } from '../../../core/release/runtimeConfig';
import { androidRegistrationRecoveryPorts } from '../../retention/androidRegistrationRecoveryPorts';
import { createPaidActivityRegistrationClient } from './createPaidActivityRegistrationClient';
import type { PaidRegistrationOptions } from './paidRegistrationScope';

export const paidRecoveryPorts = () =>
  androidRegistrationRecoveryPorts(API_URL, runtimeConfig.appEnvironment);

export const androidActivityOriginalRecoveryEnabled = (): boolean => paidRecoveryPorts().enabled;

/** The paid client whose registrations go through this phone's store of original requests. */
export function createAndroidPaidActivityRegistrationClient(
  options: Omit<PaidRegistrationOptions, 'originalRequestRecovery'>,
) {
  const ports = paidRecoveryPorts();
  return createPaidActivityRegistrationClient({
    ...options,
    originalRequestRecovery: ports,
    // Comes after the spread, so it replaces the caller's own gate. That gate is asked again on
    // each call, while the ports were taken once.
    canRegister: () => ports.enabled && options.canRegister(),
  });
}
