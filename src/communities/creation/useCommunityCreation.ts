import { useEffect } from 'react';

import { useLease } from '../../core/currentness/useLease';
import { useScoped } from '../../core/currentness/useScoped';
import { useViewState } from '../../core/useController';
import { createCommunityCreation } from './createCommunityCreation';
import type { CreationRules } from './creationRules';

/** One account's creation form, which reads its record again at each return to the app or to the screen. */
export function useCommunityCreation(accountId: string, token: string, rules: CreationRules, focused = true) {
  const { creation, isSameSession } = useScoped([accountId, token], (isLatest) => ({
    creation: createCommunityCreation(accountId, token, rules),
    isSameSession: isLatest,
  }));
  const lease = useLease([creation], { active: focused, onLeave: creation.stop });
  useEffect(() => creation.open(lease.isCurrent), [creation, lease]);
  return { state: useViewState(creation), creation, isActive: lease.active, isSameSession };
}
