import { API_URL, apiRequest, notifySessionExpiredFromExternal } from '../../../core/api';
import { uuid } from '../../../core/ids';
import { keySlug } from '../../../core/journal/keySpellings';
import { fieldsOf } from '../../../core/request/apiError';
import { accountScopedKey } from '../../../core/session/accountKeys';
import { secureStore } from '../../../platform/secureStore';
import { createPaidPostUnlockClient, type UnlockClientOptions } from './createPaidPostUnlockClient';

export interface UnlockScope extends Pick<UnlockClientOptions, 'accountId' | 'current' | 'enabled'> {
  token: string;
  postId: string;
  offerId: string;
}

/** The unlock client of one account and offer, on this phone. */
export function openPaidPostUnlock({ token, postId, offerId, ...member }: UnlockScope) {
  const prefix = `paid_post_${keySlug(API_URL)}_${postId}_${offerId || 'none'}`;
  const key = accountScopedKey(prefix, member.accountId || 'signed-out');
  return createPaidPostUnlockClient({
    ...member,
    newKey: uuid,
    request: (path, options) =>
      apiRequest(path, { ...options, suppressSessionExpiry: true }, token).catch((error: unknown) => {
        if (fieldsOf(error).status === 401 && member.current()) notifySessionExpiredFromExternal();
        throw error;
      }),
    readPending: () => secureStore.read(key),
    savePending: (text) => (text === null ? secureStore.remove(key) : secureStore.write(key, text)),
  });
}
