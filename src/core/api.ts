import { systemClock } from '../platform/clock';
import { http } from '../platform/http';
import { androidDomesticReleaseEnabled } from './release/flags';
import { type ApiClient, createApiClient } from './request/apiClient';
import { loadAccessToken } from './session/sessionStorage';

export { PRODUCTION_API_BASE as API_URL } from './settings';
export { ApiError, isAuthenticationError } from './request/apiError';
export {
  androidOptionalCourseProgressCode,
  readOptionalAndroidCourseProgress,
} from './request/courseProgress';
export { accountCacheNamespace } from './session/accountKeys';
export type { ApiRequest, ApiRequestOptions } from './request/apiClient';

let client: ApiClient | undefined;
/** Made on first use, so that loading this module runs nothing. */
const api = () =>
  (client ??= createApiClient({
    http,
    clock: systemClock,
    loadAccessToken,
    domesticRelease: androidDomesticReleaseEnabled,
  }));

export const apiRequest: ApiClient['apiRequest'] = (path, options, token) =>
  api().apiRequest(path, options, token);
export const setSessionExpiryHandler: ApiClient['setSessionExpiryHandler'] = (handler, token) =>
  api().setSessionExpiryHandler(handler, token);
export const resetSessionExpiryNotification: ApiClient['resetSessionExpiryNotification'] = () =>
  api().resetSessionExpiryNotification();
export const notifySessionExpiredFromExternal: ApiClient['notifySessionExpiredFromExternal'] = (
  message,
  code,
) => api().notifySessionExpiredFromExternal(message, code);
