/*
 * Turns the identity of one open application (account, community, token and currentness check)
 * into the full set of ports that the application code works through. The platform's request,
 * storage, link and random-id functions are filled in here, and uploads are bound to the scope's
 * own isCurrent.
 */
import { API_URL, apiRequest, notifySessionExpiredFromExternal } from '../../core/api';
import type { ClientContext } from '../../core/request/scopedRequest';
import { securePostDraftStorage, type TextStorage } from '../../core/session/sessionStorage';
import { deviceCrypto } from '../../platform/deviceCrypto';
import { links } from '../../platform/links';
import { type MaterialTransfer, materialTransfer } from './merchantMaterial';

export interface MerchantApplicationScope extends Pick<ClientContext, 'token' | 'isCurrent'> {
  accountId: string;
  communityId: string;
  enabled?: boolean;
}

export interface MerchantApplicationPorts extends MerchantApplicationScope, ClientContext {
  apiUrl: string;
  uuid: () => string;
  storage: TextStorage;
  openUrl: (url: string) => Promise<void>;
  transfer: MaterialTransfer;
}

/** Binds a merchant's application to this phone. */
export function merchantApplicationPorts(scope: MerchantApplicationScope): MerchantApplicationPorts {
  // Written first, the scope can't override the fields below it.
  return {
    ...scope,
    apiUrl: API_URL,
    uuid: () => deviceCrypto.randomUuid(),
    request: apiRequest,
    storage: securePostDraftStorage,
    onSessionExpired: () => notifySessionExpiredFromExternal(),
    openUrl: (url) => links.open(url),
    transfer: materialTransfer(scope.isCurrent),
  };
}
