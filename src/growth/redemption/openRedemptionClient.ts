import { API_URL, apiRequest } from '../../core/api';
import { securePaymentStorage } from '../../core/session/sessionStorage';
import { createRedemptionWriteClient, type RedemptionClientOptions } from './createRedemptionWriteClient';

export type RedemptionPorts = Partial<
  Pick<RedemptionClientOptions, 'request' | 'storage' | 'isolatedMutationPort'>
>;
type Operator = Pick<RedemptionClientOptions, 'accountId' | 'token' | 'communityId' | 'action' | 'isCurrent'>;

/** The client on this phone's own server and storage, unless `ports` names others. */
export function openRedemptionClient(operator: Operator, ports: RedemptionPorts = {}) {
  const { request = apiRequest, storage = securePaymentStorage, isolatedMutationPort } = ports;
  return createRedemptionWriteClient({
    ...operator,
    apiUrl: API_URL,
    currentApiUrl: () => API_URL,
    request,
    storage,
    isolatedMutationPort,
  });
}
