import { systemClock } from '../../platform/clock';
import { http } from '../../platform/http';
import { notifySessionExpiredFromExternal } from '../api';
import { type ApiRequest, createApiClient } from '../request/apiClient';
import { fieldsOf } from '../request/apiError';
import { loadAccessToken } from '../session/sessionStorage';

const { apiRequest } = createApiClient({
  http,
  clock: systemClock,
  loadAccessToken,
  domesticRelease: true,
  assertTransaction: async () => {},
});

/** `apiRequest` without the guard, for the roads of the money writes that this build refuses unsent. */
export const unguardedRequest: ApiRequest = async (path, options, token) => {
  try {
    return await apiRequest(path, options, token);
  } catch (failure) {
    const isExpired = fieldsOf(failure).status === 401 && token && !options?.suppressSessionExpiry;
    if (isExpired) notifySessionExpiredFromExternal();
    throw failure;
  }
};
