import { useEffect, useRef } from 'react';

import { isInForeground, onForeground } from '../../platform/foreground';
import { nativeModules } from '../../platform/nativeModules';
import { secureStore } from '../../platform/secureStore';
import { DELETIONS_KEY, RECOVERY_MODULE } from './module/names';

export type ActiveIdentity =
  | { kind: 'unresolved' }
  | { kind: 'anonymous' }
  | { kind: 'account'; accountId: string };

export interface RetentionLifecycle {
  platform: string;
  apiUrl: string;
  environment: string;
  accountId: string | null;
  sessionActive: boolean;
  identityReady: boolean;
  getActiveIdentity: () => ActiveIdentity;
}

/** Our own module has work only after an account's deletion. Until then its code isn't even loaded. */
async function cleanUp(): Promise<void> {
  if (!nativeModules.find(RECOVERY_MODULE) && (await secureStore.read(DELETIONS_KEY)) === null) return;
  const { androidRegistrationRetention } = await import('./androidRegistrationRetention');
  const retention = androidRegistrationRetention();
  if (retention.available()) await retention.resume();
}

/** Runs a step of the cleanup at the start, at each change of the session and at each return to the app. */
export function useAndroidRegistrationRetentionLifecycle(given: RetentionLifecycle): void {
  const { platform, apiUrl, environment, accountId, sessionActive, identityReady } = given;
  const latest = useRef(given);
  latest.current = given;

  useEffect(() => {
    if (platform !== 'android') return;
    function step(): void {
      if (!isInForeground()) return;
      const identity = latest.current.identityReady ? latest.current.getActiveIdentity() : null;
      if (identity?.kind === 'account' && !identity.accountId) return;
      // After a failure, the next return to the app tries again.
      cleanUp().catch(() => undefined);
    }
    step();
    return onForeground(step);
  }, [platform, apiUrl, environment, accountId, sessionActive, identityReady]);
}
