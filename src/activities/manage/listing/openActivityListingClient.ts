import { API_URL, apiRequest, notifySessionExpiredFromExternal } from '../../../core/api';
import { securePostDraftStorage } from '../../../core/session/sessionStorage';
import { createActivityListingClient } from './createActivityListingClient';

export interface ListingScope {
  accountId: string;
  token: string;
  communityId: string;
  activityId: string;
}

export const openActivityListingClient = (scope: ListingScope, isCurrent: () => boolean) =>
  createActivityListingClient({
    ...scope,
    isCurrent,
    apiUrl: API_URL,
    storage: securePostDraftStorage,
    request: apiRequest,
    onSessionExpired: notifySessionExpiredFromExternal,
  });
