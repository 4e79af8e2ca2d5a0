import type { ApiRequestOptions } from '../../core/request/apiClient';
import { isAccessRefusal } from '../../core/request/apiError';
import { type ClientContext, scopedRequest } from '../../core/request/scopedRequest';

/** The requests of one visit to a withdrawal. Each is sent once, and after a 401 or 403 none is sent any more. */
export function createWithdrawalRequests(
  { token, request, isCurrent }: Omit<ClientContext, 'onSessionExpired'>,
  gone: () => Error,
  fixed: ApiRequestOptions = {},
) {
  let hasEnded = false;
  function current(signal?: AbortSignal): void {
    if (hasEnded || !isCurrent() || signal?.aborted) throw gone();
  }
  const once = scopedRequest(
    { request, token, check: current, failureFirst: true },
    { ...fixed, retryCount: 0 },
  );

  return {
    current,
    /** A read whose refusal doesn't end the visit. */
    ask: (path: string, signal: AbortSignal) => once(path, { method: 'GET', signal }),
    /** A POST with a body, a GET without. Without a signal it goes on to its end. */
    async send(path: string, signal: AbortSignal | undefined, body?: object): Promise<unknown> {
      try {
        return await once(
          path,
          body ? { method: 'POST', body: JSON.stringify(body), signal } : { method: 'GET', signal },
        );
      } catch (error) {
        hasEnded ||= isAccessRefusal(error);
        throw error;
      }
    },
  };
}
