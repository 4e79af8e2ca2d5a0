import { API_URL, apiRequest } from '../../core/api';
import { uuid } from '../../core/ids';
import { textDigest } from '../../core/journal/fingerprints';
import { runtimeConfig } from '../../core/release/runtimeConfig';
import { securePaymentStorage } from '../../core/session/sessionStorage';
import { createAndroidEarningsReadClient } from './createAndroidEarningsReadClient';
import { createPersonalWithdrawalApplication } from './personal/createPersonalWithdrawalApplication';
import { createPersonalWithdrawalTransport } from './personal/createPersonalWithdrawalTransport';

/** Binds a member's earnings to this phone. */
export function openEarnings(accountId: string, token: string) {
  const scope = {
    accountId,
    apiUrl: API_URL,
    environment: runtimeConfig.appEnvironment,
    channel: `${runtimeConfig.androidDistribution}_${runtimeConfig.domesticPaymentChannel}`,
  };
  return {
    client: createAndroidEarningsReadClient({ accountId, token, sessionId: uuid(), request: apiRequest }),
    createPersonal: (isCurrent: () => boolean) =>
      createPersonalWithdrawalApplication({
        scope,
        token,
        isCurrent,
        request: createPersonalWithdrawalTransport({ token, isCurrent }),
        ports: { storage: securePaymentStorage, uuid, hash: textDigest },
      }),
  };
}
