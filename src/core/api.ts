import { systemClock } from '../platform/clock';
import { http } from '../platform/http';
import { androidDomesticReleaseEnabled } from './release/flags';
import { createApiClient } from './request/apiClient';
import { loadAccessToken } from './session/sessionStorage';

export { PRODUCTION_API_BASE as API_URL } from './settings';
export { ApiError, isAuthenticationError } from './request/apiError';
export {
  androidOptionalCourseProgressCode,
  readOptionalAndroidCourseProgress,
} from './request/courseProgress';
export { accountCacheNamespace } from './session/accountKeys';

export const {
  apiRequest,
  isWriting,
  setSessionExpiryHandler,
  resetSessionExpiryNotification,
  notifySessionExpiredFromExternal,
} = createApiClient({
  http,
  clock: systemClock,
  loadAccessToken,
  domesticRelease: androidDomesticReleaseEnabled,
});
