import { useEffect } from 'react';

import { useLease } from '../../core/currentness/useLease';
import { useScoped } from '../../core/currentness/useScoped';
import { useViewState } from '../../core/useController';
import { openPostCreateGuard } from './openPostCreateGuard';

/** The post form is `blocked` until the phone is known to hold no post whose outcome is open. */
export function usePostCreateGuard(enabled: boolean, accountId: string, communityId: string, token: string) {
  const { isCurrent } = useLease([enabled, accountId, communityId, token], { followsForeground: false });
  const guard = useScoped([isCurrent], () =>
    openPostCreateGuard(enabled && communityId !== '', { accountId, communityId, token, isCurrent }),
  );
  useEffect(() => void guard.reload(), [guard]);

  const { ready, sending, pending, error } = useViewState(guard);
  const { reload, begin, finish } = guard;
  const blocked = enabled && (!ready || sending || pending !== null);
  return { pending, error, blocked, checking: enabled && !ready && error === '', reload, begin, finish };
}
