import { apiRequest, notifySessionExpiredFromExternal } from '../../core/api';
import { NonpaymentInputError } from '../../core/messages/inputErrors';
import { type ClientContext, ONCE_AND_FRESH, scopedRequest } from '../../core/request/scopedRequest';

/** The author and the course that videos are meant for. */
export interface CourseVideoScope {
  accountId: string;
  token: string;
  communityId: string;
  courseId: string;
}

interface Refusals {
  /** For a caller whose account, screen or request has ended. */
  gone: string;
  /** Given while the feature is switched off. */
  shut?: string | false;
}

/** The requests of a video client. Each is sent once, and none is answered from a cache. */
export function videoRequests(client: ClientContext, { gone, shut }: Refusals) {
  function check(signal?: AbortSignal): void {
    if (shut) throw new NonpaymentInputError(shut);
    if (!client.token || signal?.aborted || !client.isCurrent()) throw new NonpaymentInputError(gone);
  }
  const send = scopedRequest({ ...client, check, failureFirst: true }, ONCE_AND_FRESH);
  return {
    check,
    get: (path: string, signal: AbortSignal) => send(path, { method: 'GET', signal }),
    post: (path: string, signal: AbortSignal, body?: object) =>
      send(path, { method: 'POST', signal, ...(body && { body: JSON.stringify(body) }) }),
  };
}

export type VideoRequests = ReturnType<typeof videoRequests>;

/** Connects a client to this phone's requests and session. */
export const phoneRequests = (isCurrent: () => boolean) => ({
  isCurrent,
  request: apiRequest,
  onSessionExpired: () => notifySessionExpiredFromExternal(),
});

export const libraryPath = (communityId: string) => `/communities/${communityId}/video-assets`;
export const batchesPath = (communityId: string) => `/communities/${communityId}/video-batches`;
