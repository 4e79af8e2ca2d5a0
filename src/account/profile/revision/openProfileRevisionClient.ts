import { API_URL, apiRequest, notifySessionExpiredFromExternal } from '../../../core/api';
import { securePostDraftStorage } from '../../../core/session/sessionStorage';
import type { ProfileScope } from '../profileScope';
import { createAndroidProfileRevisionClient } from './createAndroidProfileRevisionClient';

/** The client on this phone's storage and server. */
export const openProfileRevisionClient = (member: Pick<ProfileScope, 'accountId' | 'token' | 'isCurrent'>) =>
  createAndroidProfileRevisionClient({
    ...member,
    apiUrl: API_URL,
    storage: securePostDraftStorage,
    request: apiRequest,
    onSessionExpired: notifySessionExpiredFromExternal,
  });
