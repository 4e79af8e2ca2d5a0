import { API_URL, apiRequest, notifySessionExpiredFromExternal } from '../../../../core/api';
import { androidBusinessEntryReleaseConfig } from '../../../../core/release/flags';
import { securePostDraftStorage } from '../../../../core/session/sessionStorage';
import {
  type ActivityDraftClient,
  type ActivityDraftClientOptions,
  createAndroidActivityDraftClient,
} from './createAndroidActivityDraftClient';

export const androidActivityDraftWritesEnabled = androidBusinessEntryReleaseConfig.activityDraft;

/** The draft client on this phone; null for identifiers that no client takes. */
export function openActivityDraftClient(
  scope: Pick<ActivityDraftClientOptions, 'accountId' | 'token' | 'communityId' | 'activityId' | 'isCurrent'>,
): ActivityDraftClient | null {
  try {
    return createAndroidActivityDraftClient({
      ...scope,
      apiUrl: API_URL,
      request: apiRequest,
      storage: securePostDraftStorage,
      enabled: androidActivityDraftWritesEnabled,
      onSessionExpired: notifySessionExpiredFromExternal,
    });
  } catch {
    return null;
  }
}
