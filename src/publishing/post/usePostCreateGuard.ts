import { useEffect } from 'react';

import { useLease } from '../../core/currentness/useLease';
import { useScoped } from '../../core/currentness/useScoped';
import { useViewState } from '../../core/useController';
import { openPostRecord } from './openPostRecord';

export type PostCreateBinding = ReturnType<typeof usePostCreateGuard>;

/** The post form is `blocked` until the phone is known to hold no post whose outcome is open. */
export function usePostCreateGuard(enabled: boolean, accountId: string, communityId: string, token: string) {
  const { isCurrent } = useLease([enabled, accountId, communityId, token], { followsForeground: false });
  const record = useScoped([isCurrent], () =>
    openPostRecord(enabled && communityId !== '', { accountId, communityId, token, isCurrent }),
  );
  useEffect(() => void record.reload(), [record]);

  const { ready, pending, error } = useViewState(record);
  const { reload, begin, finish } = record;
  const blocked = enabled && (!ready || pending !== null);
  return { pending, error, blocked, checking: enabled && !ready && error === '', reload, begin, finish };
}
