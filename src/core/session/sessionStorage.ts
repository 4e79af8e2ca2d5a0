import { secureStore } from '../../platform/secureStore';
import { createSessionStorage } from './createSessionStorage';

export { accountCacheNamespace, accountScopedKey } from './accountKeys';

export const {
  loadAccessToken,
  saveAccessToken,
  clearAccessToken,
  saveCurrentCommunityId,
  loadCurrentCommunityId,
  clearCurrentCommunityId,
} = createSessionStorage(secureStore);
export { clearAccessToken as clearAccountSession };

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

/**
 * Where every journal of a payment, a joining or a registration lies. The whole app shares this one object:
 * what keeps two writes on one record apart hangs on it.
 */
export const securePaymentStorage: TextStorage = { ...securePostDraftStorage };
