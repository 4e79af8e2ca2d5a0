import { useEffect } from 'react';

import { useOptionalStorePurchases } from '../../ios/store/useStorePurchases';
import { useSteadyCallback } from '../../navigation/useSteadyCallback';

/** Calls `onBought` when the last purchase that an app store completed leads to this community. */
export function useBoughtMembership(communityId: string, onBought: () => void): void {
  const last = useOptionalStorePurchases()?.lastCompleted;
  const bought = last?.targetScreen === 'community' && last.targetEntityId === communityId ? last : null;
  const tell = useSteadyCallback(onBought);
  useEffect(() => {
    if (bought) tell();
  }, [bought, tell]);
}
