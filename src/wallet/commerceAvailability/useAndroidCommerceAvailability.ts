/*
 * Turns the watch on WeChat into React state, restarted for each signed-in session, and into a
 * plain yes or no for moving money.
 */
import { useEffect, useState } from 'react';

import { androidDomesticReleaseEnabled } from '../../core/release/flags';
import {
  allowsAndroidCommerceWrites,
  type CommerceAvailability,
  watchCommerceAvailability,
} from './commerceAvailability';

export function useAndroidCommerceAvailabilityState(
  accountId: string | null,
  token: string | null,
): CommerceAvailability {
  // Without a session, or outside the domestic release, there is no scope: nothing is watched and
  // the answer is 'closed'.
  const scope = androidDomesticReleaseEnabled && accountId && token ? `${accountId}:${token}` : null;
  const [result, setResult] = useState<{ scope: string; status: CommerceAvailability } | null>(null);
  useEffect(() => {
    if (scope) return watchCommerceAvailability((status) => setResult({ scope, status }));
  }, [scope]);
  if (!scope) return 'closed';
  // A result of the previous session may still be in state on the first render of a new one, so it
  // counts only if its scope matches.
  return result?.scope === scope ? result.status : 'checking';
}

export function useAndroidCommerceAvailability(accountId: string | null, token: string | null): boolean {
  return allowsAndroidCommerceWrites(useAndroidCommerceAvailabilityState(accountId, token) === 'ready');
}
