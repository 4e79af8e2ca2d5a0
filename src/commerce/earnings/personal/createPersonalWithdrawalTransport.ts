import { apiRequest, isAuthenticationError, notifySessionExpiredFromExternal } from '../../../core/api';
import type { ApiRequest } from '../../../core/request/apiClient';
import { loadAccessToken } from '../../../core/session/sessionStorage';
import { personalSessionEnded } from './personalWithdrawal';

/** Sends with one token only, and ends the session on a 401 only while the phone still holds that token. */
export function createPersonalWithdrawalTransport(session: {
  token: string;
  isCurrent: () => boolean;
}): ApiRequest {
  return async (path, options, token) => {
    const isOwn = () =>
      Boolean(token) && token === session.token && session.isCurrent() && !options?.signal?.aborted;
    if (!isOwn()) throw personalSessionEnded();
    try {
      return await apiRequest(path, { ...options, suppressSessionExpiry: true }, token);
    } catch (error) {
      if (isAuthenticationError(error) && isOwn()) {
        const stored = await loadAccessToken().catch(() => null);
        if (stored === token && isOwn()) {
          notifySessionExpiredFromExternal('登录已失效，请重新登录', 'PERSONAL_WITHDRAWAL_SESSION_EXPIRED');
        }
      }
      throw error;
    }
  };
}
