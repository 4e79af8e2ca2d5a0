import { API_URL, apiRequest, notifySessionExpiredFromExternal } from '../../core/api';
import { textDigest } from '../../core/journal/fingerprints';
import { dottedCodePoints } from '../../core/journal/keySpellings';
import { createAndroidSecureUuid } from '../../core/secureIds';
import { securePostDraftStorage, type TextStorage } from '../../core/session/sessionStorage';
import { createCommunityMembersClient, type MembersClientOptions } from './createCommunityMembersClient';

export const androidMemberChangeStateEnabled = true;
export const androidMemberChangeQueryEnabled = true;
export const androidMemberChangeSubmitEnabled = true;

export const memberChangeNative = {
  uuid: () => createAndroidSecureUuid(),
  sha256: async (text: string) => textDigest(text),
};

/** A journal's key holds a percent-encoded address, which the secure store doesn't take. */
function storedKey(key: string): string {
  if (/^[A-Za-z0-9_.-]+$/.test(key)) return key;
  if (!key.startsWith('member-change.v1.') || key.length > 8192) throw new Error('原成员修改记录键无法确认');
  return `ztv_member_conditional_android_v1_${dottedCodePoints(key)}`;
}

export const memberChangeNativeStorage: TextStorage = {
  read: async (key) => securePostDraftStorage.read(storedKey(key)),
  write: async (key, value) => securePostDraftStorage.write(storedKey(key), value),
  remove: async (key) => securePostDraftStorage.remove(storedKey(key)),
};

type Scope = Pick<MembersClientOptions, 'token' | 'communityId' | 'isCurrent' | 'onPermissionDenied'>;

export function openCommunityMembersClient(scope: Scope) {
  const ports = {
    ...memberChangeNative,
    stateEnabled: androidMemberChangeStateEnabled,
    queryEnabled: androidMemberChangeQueryEnabled,
    submitEnabled: androidMemberChangeSubmitEnabled,
  };
  return createCommunityMembersClient({
    ...scope,
    request: apiRequest,
    onSessionExpired: notifySessionExpiredFromExternal,
    storage: memberChangeNativeStorage,
    recovery: { apiUrl: API_URL, ports },
  });
}
