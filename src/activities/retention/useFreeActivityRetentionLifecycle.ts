import { useEffect } from 'react';

import { useLatest } from '../../navigation/useLatest';
import { onForeground } from '../../platform/foreground';
import type { ActiveIdentity, RetentionLifecycle } from './useAndroidRegistrationRetentionLifecycle';

/**
 * Runs a pass over the iOS presentation's store at the start, at each change of the session and at each return to
 * the app. On any other platform the store's code isn't even loaded.
 */
export function useFreeActivityRetentionLifecycle(given: Omit<RetentionLifecycle, 'environment'>): void {
  const { platform, apiUrl, accountId, sessionActive, identityReady } = given;
  const latest = useLatest(given);

  useEffect(() => {
    if (platform !== 'ios') return;
    let isStarted = true;
    const getIdentity = (): ActiveIdentity =>
      isStarted && latest.current.identityReady ? latest.current.getActiveIdentity() : { kind: 'unresolved' };
    function pass(): void {
      import('../../ios/activities/retention/freeActivityCleanup')
        .then(({ resumeFreeActivityRetention }) => resumeFreeActivityRetention(getIdentity))
        // After a failure, the next return to the app tries again.
        .catch(() => undefined);
    }
    pass();
    const stopListening = onForeground(pass);
    return () => {
      stopListening();
      isStarted = false;
    };
  }, [latest, platform, apiUrl, accountId, sessionActive, identityReady]);
}
