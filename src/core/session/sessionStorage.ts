import { secureStore } from '../../platform/secureStore';
import { createSessionStorage, type SessionStorage } from './createSessionStorage';

export { accountCacheNamespace, accountScopedKey } from './accountKeys';

let storage: SessionStorage | undefined;
const session = () => (storage ??= createSessionStorage(secureStore));

export const loadAccessToken: SessionStorage['loadAccessToken'] = () => session().loadAccessToken();
export const saveAccessToken: SessionStorage['saveAccessToken'] = (token, isCurrent) =>
  session().saveAccessToken(token, isCurrent);
export const clearAccessToken: SessionStorage['clearAccessToken'] = (accountId, isCurrent) =>
  session().clearAccessToken(accountId, isCurrent);
export const clearAccountSession = clearAccessToken;

export const saveCurrentCommunityId: SessionStorage['saveCurrentCommunityId'] = (accountId, communityId) =>
  session().saveCurrentCommunityId(accountId, communityId);
export const loadCurrentCommunityId: SessionStorage['loadCurrentCommunityId'] = (accountId) =>
  session().loadCurrentCommunityId(accountId);
export const clearCurrentCommunityId: SessionStorage['clearCurrentCommunityId'] = (accountId) =>
  session().clearCurrentCommunityId(accountId);

/** Where drafts and journals are kept, as texts under keys that their owners build. */
export interface TextStorage {
  read: (key: string) => Promise<string | null>;
  write: (key: string, value: string) => Promise<void>;
  remove: (key: string) => Promise<void>;
}

export const securePostDraftStorage: TextStorage = {
  read: (key) => secureStore.read(key),
  write: (key, value) => secureStore.write(key, value, 'whenUnlockedThisDeviceOnly'),
  remove: (key) => secureStore.remove(key),
};
