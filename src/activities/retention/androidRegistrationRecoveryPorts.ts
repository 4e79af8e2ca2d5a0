/*
 * Gathers what a registration client needs on Android: storage, a maker of request keys and the
 * switch, next to the address and environment that the caller gives. `enabled` is only handed on,
 * so a client has to look at it before it uses the rest.
 */
import { textDigest } from '../../core/journal/fingerprints';
import { androidProductionBusinessEnabled } from '../../core/release/flags';
import { createAndroidSecureUuid } from '../../core/secureIds';
import { findRecoveryModule } from './androidRegistrationRetention';
import {
  createAndroidRegistrationRecoveryPersistence,
  type RegistrationRecoveryPersistence,
} from './createAndroidRegistrationRecoveryPersistence';

export const androidActivityRegistrationRecoveryEnabled = androidProductionBusinessEnabled;

/** What a registration client needs to store a request before it sends it. */
export interface RegistrationRecoveryPorts {
  apiBaseUrl: string;
  environment: string;
  enabled: boolean;
  persistence: RegistrationRecoveryPersistence;
  secureRequestKey: () => string;
}

/**
 * Made once on loading, so all clients get the same storage. The module's finder is passed along
 * uncalled.
 */
const persistence = createAndroidRegistrationRecoveryPersistence(findRecoveryModule, textDigest);

export const androidRegistrationRecoveryPorts = (
  apiBaseUrl: string,
  environment: string,
): RegistrationRecoveryPorts => ({
  apiBaseUrl,
  environment,
  enabled: androidActivityRegistrationRecoveryEnabled,
  persistence,
  secureRequestKey: createAndroidSecureUuid,
});
