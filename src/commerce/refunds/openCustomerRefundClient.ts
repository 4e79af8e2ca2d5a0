import { API_URL, apiRequest, notifySessionExpiredFromExternal } from '../../core/api';
import { textDigest } from '../../core/journal/fingerprints';
import { androidProductionBusinessEnabled } from '../../core/release/flags';
import { createAndroidSecureUuid } from '../../core/secureIds';
import { securePostDraftStorage } from '../../core/session/sessionStorage';
import {
  createAndroidCustomerRefundClient,
  type CustomerRefundClientOptions,
} from './createAndroidCustomerRefundClient';

export const androidCustomerRefundWritesEnabled = androidProductionBusinessEnabled;
export const androidCustomerRefundOptionsEnabled = androidProductionBusinessEnabled;
export const androidCustomerRefundRecoveryQueryEnabled = androidProductionBusinessEnabled;
export const androidCustomerRefundRecoverySubmitEnabled = androidProductionBusinessEnabled;

export const customerRefundRecoveryNative = {
  uuid: createAndroidSecureUuid,
  sha256: async (text: string) => textDigest(text),
};

type Needed = Pick<CustomerRefundClientOptions, 'accountId' | 'token' | 'orderId' | 'isCurrent'>;

/** The refund client of one order on this phone. */
export const openCustomerRefundClient = (options: Needed & Partial<CustomerRefundClientOptions>) =>
  createAndroidCustomerRefundClient({
    apiUrl: API_URL,
    request: apiRequest,
    storage: securePostDraftStorage,
    onSessionExpired: notifySessionExpiredFromExternal,
    enabled: androidCustomerRefundWritesEnabled,
    optionsEnabled: androidCustomerRefundOptionsEnabled,
    recovery: {
      ...customerRefundRecoveryNative,
      queryEnabled: androidCustomerRefundRecoveryQueryEnabled,
      submitEnabled: androidCustomerRefundRecoverySubmitEnabled,
    },
    ...options,
  });
