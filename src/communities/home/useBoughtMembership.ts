import { useEffect, useState } from 'react';

import { useOptionalStorePurchases } from '../../ios/store/useStorePurchases';
import { useSteadyCallback } from '../../navigation/useSteadyCallback';

/** Calls `onBought` when an app store completes a purchase that leads to this community. */
export function useBoughtMembership(communityId: string, onBought: () => void): void {
  const last = useOptionalStorePurchases()?.lastCompleted;
  // The page's first reading already shows what was bought before it opened.
  const [earlier] = useState(last);
  const leadsHere = last?.targetScreen === 'community' && last.targetEntityId === communityId;
  const bought = leadsHere && last !== earlier ? last : null;
  const tell = useSteadyCallback(onBought);
  useEffect(() => {
    if (bought) tell();
  }, [bought, tell]);
}
