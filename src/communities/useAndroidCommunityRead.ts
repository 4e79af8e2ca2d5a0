import { useEffect, useMemo } from 'react';

import { apiRequest, notifySessionExpiredFromExternal } from '../core/api';
import { useAndroidClientLease } from '../core/currentness/useAndroidClientLease';
import { createCommunityReads } from './createCommunityReads';

/** The reads of a page about communities, as long as it shows what `scopeKey` stands for. */
export function useAndroidCommunityRead(scopeKey: string, token: string) {
  const lease = useAndroidClientLease(scopeKey);
  const reads = useMemo(() => {
    const onSessionExpired = () =>
      notifySessionExpiredFromExternal('登录已失效，请重新登录', 'COMMUNITY_READ_SESSION_EXPIRED');
    return createCommunityReads({
      token,
      request: apiRequest,
      isCurrent: lease.isCurrent,
      onSessionExpired,
    });
  }, [lease, token]);
  useEffect(() => reads.stop, [reads]);
  return { read: reads.read, isCurrent: lease.isCurrent };
}
