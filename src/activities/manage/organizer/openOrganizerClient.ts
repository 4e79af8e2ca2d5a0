import { API_URL, apiRequest, notifySessionExpiredFromExternal } from '../../../core/api';
import { androidBusinessEntryReleaseConfig } from '../../../core/release/flags';
import { securePostDraftStorage, type TextStorage } from '../../../core/session/sessionStorage';
import { createActivityOrganizerClient } from './createActivityOrganizerClient';

export const androidActivityOrganizerWritesEnabled = androidBusinessEntryReleaseConfig.activityOrganizer;

export interface OrganizerScope {
  accountId: string;
  token: string;
  communityId: string;
  activityId: string;
  storage?: TextStorage;
  enabled?: boolean;
}

export function openOrganizerClient(scope: OrganizerScope, isCurrent: () => boolean) {
  const { storage = securePostDraftStorage, enabled = androidActivityOrganizerWritesEnabled } = scope;
  return createActivityOrganizerClient({
    ...scope,
    storage,
    enabled,
    isCurrent,
    apiUrl: API_URL,
    request: apiRequest,
    onSessionExpired: notifySessionExpiredFromExternal,
  });
}
