import { useEffect } from 'react';

import { API_URL, apiRequest, notifySessionExpiredFromExternal } from '../../core/api';
import { useScoped } from '../../core/currentness/useScoped';
import { readEntries } from '../../core/paging/listReply';
import { withPageParams } from '../../core/paging/pages';
import { usePagedList } from '../../core/paging/usePagedList';
import { scopedRequest } from '../../core/request/scopedRequest';
import { useController } from '../../core/useController';
import { useAndroidReturnScene } from '../../navigation/returnScene';
import { createActivityDetails } from './createActivityDetails';
import { type OwnRegistration, readOwnRegistration } from './ownRegistration';

/** The member's registrations and their activities. Coming back from one reads the activities again, not the list. */
export function useMyActivities(token: string) {
  const { visible, revision } = useAndroidReturnScene();
  const send = useScoped([token, visible, revision], (isLatest) =>
    scopedRequest({
      token,
      request: apiRequest,
      onSessionExpired: () => notifySessionExpiredFromExternal(),
      check(signal) {
        if (!visible || !isLatest() || signal?.aborted) throw new Error('页面已变化');
      },
    }),
  );
  const list = usePagedList<OwnRegistration>({
    scopeKey: `account:${token}:${API_URL}:activities`,
    identify: ({ id }) => id,
    paused: !visible,
    // Someone at the door needs the check-in code meanwhile.
    replaceOnRefresh: 'atReply',
    loadPage: async (page, pageSize, signal) =>
      readEntries(
        await send(withPageParams('/me/activities/page', page, pageSize), { signal }),
        readOwnRegistration,
      ),
  });

  const [{ byId }, details] = useController(() => createActivityDetails(send), [send]);
  const { items, refreshError: error } = list;
  useEffect(() => {
    details.readAll(visible && !error ? items.map(({ activityId }) => activityId) : []);
  }, [details, visible, items, error]);

  return { list, visible, details: byId, retry: details.retry };
}
