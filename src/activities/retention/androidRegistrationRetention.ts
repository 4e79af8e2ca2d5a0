/*
 * Binds the recovery module and the retention above it to this phone's storage and digest, once on
 * loading, so that their users share them.
 */
import { textDigest } from '../../core/journal/fingerprints';
import { securePaymentStorage } from '../../core/session/sessionStorage';
import { ownModule } from '../../platform/ownModule';
import {
  createAndroidRegistrationRetention,
  type RegistrationRetention,
} from './createAndroidRegistrationRetention';
import { createRegistrationRecoveryModule } from './module/createRegistrationRecoveryModule';
import { RECOVERY_MODULE } from './module/names';

/**
 * The recovery ports use this finder too, so plain originals and retained ones meet in the same
 * module.
 */
export const findRecoveryModule = ownModule(RECOVERY_MODULE, () =>
  createRegistrationRecoveryModule(securePaymentStorage),
);

const retention = createAndroidRegistrationRetention({ getNative: findRecoveryModule, digest: textDigest });

/** This phone's retention, for the deletion of an account and the cleanup after it. */
export const androidRegistrationRetention = (): RegistrationRetention => retention;
