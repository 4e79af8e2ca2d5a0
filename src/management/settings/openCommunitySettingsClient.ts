import { API_URL, apiRequest, notifySessionExpiredFromExternal } from '../../core/api';
import { securePostDraftStorage } from '../../core/session/sessionStorage';
import { http } from '../../platform/http';
import {
  createAndroidCommunitySettingsClient,
  type SettingsClientOptions,
} from './createAndroidCommunitySettingsClient';
import { createCommunitySettingsTransport } from './createCommunitySettingsTransport';

type Scope = Pick<SettingsClientOptions, 'token' | 'communityId' | 'isCurrent' | 'conditionalSaveEnabled'>;

export function openCommunitySettingsClient(scope: Scope) {
  const shared = {
    ...scope,
    request: apiRequest,
    onSessionExpired: () =>
      notifySessionExpiredFromExternal('登录已过期，请重新登录', 'COMMUNITY_SETTINGS_SESSION_EXPIRED'),
  };
  const request =
    scope.conditionalSaveEnabled === false
      ? apiRequest
      : createCommunitySettingsTransport({
          ...shared,
          apiUrl: API_URL,
          fetch: (url, init) => http.fetch(url, init),
        });
  return createAndroidCommunitySettingsClient({ ...shared, request, storage: securePostDraftStorage });
}
