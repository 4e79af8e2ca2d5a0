import { paidPostUuid } from '../../core/ids';
import { fieldsOf } from '../../core/request/apiError';
import { createScopedPaidPostRequest, uncached } from '../../core/request/scopedRequest';
import type { ActivityReadContext } from '../detail/createAndroidActivityDetailClient';
import { type ActivityRecap, readAndroidActivityRecap, recapFault } from './activityRecap';

export const recapPath = (activityId: string) => `/activities/${activityId}/recap`;

export function createAndroidActivityRecapClient(context: ActivityReadContext) {
  const { accountId, activityId, token, isCurrent } = context;
  paidPostUuid(accountId);
  const path = recapPath(paidPostUuid(activityId));
  const request = createScopedPaidPostRequest(context);

  return {
    /** Null when no recap is published, or the member can't see the activity. */
    async load(signal: AbortSignal): Promise<ActivityRecap | null> {
      let reply: unknown;
      try {
        reply = await request(path, { ...uncached, retryCount: 0, signal }, token);
      } catch (failure) {
        if (!token || !isCurrent() || signal.aborted) throw recapFault();
        if (fieldsOf(failure).status === 404) return null;
        throw failure;
      }
      return readAndroidActivityRecap(reply, activityId, token);
    },
  };
}
