/*
 * Wires the free-activity client to this phone's recovery ports for original requests. One
 * environment check decides both whether registering is offered and whether the ports are enabled.
 */
import { API_URL } from '../../core/api';
import { runtimeConfig } from '../../core/release/runtimeConfig';
import { androidRegistrationRecoveryPorts } from '../retention/androidRegistrationRecoveryPorts';
import { createFreeActivityClient } from './createFreeActivityClient';
import { freeActivityRegistrationEnabled, withoutTrailingSlashes } from './freeActivityRegistrationEnabled';
import type { FreeActivityOptions } from './freeActivityScope';

/**
 * The enabled flag of the general ports is replaced by the rule for free activities.
 */
const freeRecoveryPorts = (apiUrl: string) => ({
  ...androidRegistrationRecoveryPorts(apiUrl, runtimeConfig.appEnvironment),
  enabled: freeActivityRegistrationEnabled(apiUrl, runtimeConfig.appEnvironment),
});

export const androidFreeActivityRegistrationEnabled = (): boolean =>
  freeActivityRegistrationEnabled(API_URL, runtimeConfig.appEnvironment);

/**
 * Follows the same rule as registering, reached through the ports.
 */
export const androidFreeActivityOriginalRecoveryEnabled = (): boolean => freeRecoveryPorts(API_URL).enabled;

/** The free-activity client whose registrations go through this phone's store of original requests. */
export function createAndroidFreeActivityRegistrationClient({
  communityId,
  ...options
}: Omit<FreeActivityOptions, 'originalRequestRecovery'> & { communityId: string }) {
  // Trailing slashes go first, so an address with one gets the same ports as the address without.
  const ports = freeRecoveryPorts(withoutTrailingSlashes(options.apiUrl));
  // Both the caller's switch and the environment must agree. A switch left undefined counts as
  // off.
  return createFreeActivityClient({
    ...options,
    freeOnlyEnabled: options.freeOnlyEnabled === true && ports.enabled,
    originalRequestRecovery: { ...ports, communityId },
  });
}
