import { apiRequest, notifySessionExpiredFromExternal } from '../core/api';
import type { ApiRequestOptions } from '../core/request/apiClient';
import { type ClientContext, scopedRequest, type Send } from '../core/request/scopedRequest';

/** What a controller is given for one stay of its screen. */
export interface Stay {
  isCurrent: () => boolean;
  send: Send;
}

/**
 * The requests of one stay of a screen. An answer that comes after the stay is dropped, a 401 too. They are
 * sent once, unless `fixed` is given.
 */
export function openScreenRequest(
  { token, isCurrent }: Pick<ClientContext, 'token' | 'isCurrent'>,
  fixed: ApiRequestOptions = { retryCount: 0 },
): Send {
  function check(signal?: AbortSignal): void {
    if (signal?.aborted || !isCurrent()) throw new Error('本次页面已变化，请重新打开');
  }
  const onSessionExpired = () => notifySessionExpiredFromExternal();
  return scopedRequest({ request: apiRequest, token, check, onSessionExpired }, fixed);
}
