import { API_URL, apiRequest, notifySessionExpiredFromExternal } from '../core/api';
import type { ClientContext } from '../core/request/scopedRequest';
import { securePostDraftStorage, type TextStorage } from '../core/session/sessionStorage';
import { deviceCrypto } from '../platform/deviceCrypto';

/** Who works on which community's merchant. */
export interface MerchantSession {
  accountId: string;
  communityId: string;
  token: string;
}

export const isSameSession = (a: MerchantSession, b: MerchantSession): boolean =>
  a.accountId === b.accountId && a.communityId === b.communityId && a.token === b.token;

/** What the merchant's clients are made with. */
export interface MerchantPorts extends MerchantSession, ClientContext {
  apiUrl: string;
  storage: TextStorage;
  uuid: () => string;
}

/** Binds a merchant's client to this phone. */
export const merchantPorts = (
  { accountId, communityId, token }: MerchantSession,
  isCurrent: () => boolean,
): MerchantPorts => ({
  accountId,
  communityId,
  token,
  isCurrent,
  apiUrl: API_URL,
  request: apiRequest,
  storage: securePostDraftStorage,
  uuid: () => deviceCrypto.randomUuid(),
  onSessionExpired: () => notifySessionExpiredFromExternal(),
});
