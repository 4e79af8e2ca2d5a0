import type { SecureStore } from '../../platform/ports';
import { accountScopedKey } from './accountKeys';

const TOKEN = 'zentrova_access_token';
const COMMUNITY = 'zentrova_current_community_v2';
/** An earlier version kept the community under this key, for no account. It's only ever deleted. */
const OLD_COMMUNITY = 'zentrova_current_community_id';

type IsCurrent = () => boolean;
const always: IsCurrent = () => true;

export function createSessionStorage(store: SecureStore) {
  let lastTokenWrite: Promise<unknown> = Promise.resolve();

  /** Token writes run one after the other, in the order asked for; one that fails doesn't stop the next. */
  function inTurn<T>(operation: () => Promise<T>): Promise<T> {
    const result = lastTokenWrite.then(operation);
    lastTokenWrite = result.catch(() => undefined);
    return result;
  }

  const write = (key: string, value: string) => store.write(key, value, 'whenUnlockedThisDeviceOnly');

  async function loadAccessToken(): Promise<string | null> {
    await lastTokenWrite;
    return store.read(TOKEN);
  }

  /** True when the token is stored and the caller still current; an overtaken sign-in leaves no token. */
  function saveAccessToken(token: string, isCurrent = always): Promise<boolean> {
    return inTurn(async () => {
      if (!isCurrent()) return false;
      await write(TOKEN, token);
      if (isCurrent()) return true;
      if ((await store.read(TOKEN)) === token) await store.remove(TOKEN);
      return false;
    });
  }

  /** Stops, with false, where the caller ceases to be current: the records may be a new session's. */
  function clearAccessToken(accountId?: string, isCurrent = always): Promise<boolean> {
    return inTurn(async () => {
      if (!isCurrent()) return false;
      await store.remove(TOKEN);
      if (!isCurrent()) return false;
      await store.remove(OLD_COMMUNITY);
      if (!isCurrent()) return false;
      if (accountId) await clearCurrentCommunityId(accountId);
      return isCurrent();
    });
  }

  async function saveCurrentCommunityId(accountId: string, communityId: string): Promise<void> {
    await write(accountScopedKey(COMMUNITY, accountId), communityId);
    await store.remove(OLD_COMMUNITY);
  }

  async function loadCurrentCommunityId(accountId: string): Promise<string | null> {
    return store.read(accountScopedKey(COMMUNITY, accountId));
  }

  async function clearCurrentCommunityId(accountId?: string): Promise<void> {
    await store.remove(OLD_COMMUNITY);
    if (accountId) await store.remove(accountScopedKey(COMMUNITY, accountId));
  }

  return {
    loadAccessToken,
    saveAccessToken,
    clearAccessToken,
    saveCurrentCommunityId,
    loadCurrentCommunityId,
    clearCurrentCommunityId,
  };
}
