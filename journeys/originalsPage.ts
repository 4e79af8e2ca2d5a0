// The page of originals.test.ts: nothing but the store of the registrations' requests.
import { androidRegistrationRecoveryPorts } from '../src/activities/retention/androidRegistrationRecoveryPorts';
import type { RegistrationRecoveryPersistence } from '../src/activities/retention/createAndroidRegistrationRecoveryPersistence';
import { PRODUCTION_API_BASE } from '../src/core/settings';

declare global {
  interface Window {
    originals: RegistrationRecoveryPersistence;
  }
}

window.originals = androidRegistrationRecoveryPorts(PRODUCTION_API_BASE, 'production').persistence;
