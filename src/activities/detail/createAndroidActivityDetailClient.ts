/*
 * Reads the activity detail and single registration pages over one scoped request, and hands each
 * reply to its checker before anything is returned. Reads are uncached and not retried, so a
 * failure reaches the caller straight away.
 */
import { paidPostUuid } from '../../core/ids';
import { isSafeInteger } from '../../core/json';
import { type ClientContext, createScopedPaidPostRequest, uncached } from '../../core/request/scopedRequest';
import { type ActivityDetailRecord, detailFault, readActivityDetail } from './activityDetail';
import { readRegistrationPage, REGISTRATION_PAGE_SIZE, type RegistrationPage } from './registrationPages';

export interface ActivityReadContext extends ClientContext {
  accountId: string;
  activityId: string;
}

export function createAndroidActivityDetailClient(context: ActivityReadContext) {
  // Called only for its check: the account id goes into no path.
  paidPostUuid(context.accountId);
  const activityId = paidPostUuid(context.activityId);
  const request = createScopedPaidPostRequest(context);
  const read = (path: string, signal: AbortSignal) =>
    request(path, { ...uncached, retryCount: 0, signal }, context.token);

  return {
    async detail(signal: AbortSignal): Promise<ActivityDetailRecord> {
      // The id is passed along so that the reply can be held against the activity asked for.
      return readActivityDetail(await read(`/activities/${activityId}`, signal), activityId);
    },

    async registrations(page: number, signal: AbortSignal): Promise<RegistrationPage> {
      // Pages count from 1.
      if (!isSafeInteger(page, 1)) throw detailFault();
      const path = `/me/activities/page?page=${page}&pageSize=${REGISTRATION_PAGE_SIZE}`;
      return readRegistrationPage(await read(path, signal), page);
    },
  };
}
