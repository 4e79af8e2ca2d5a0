/*
 * Binds a management task to the client that carries it out. The scope derived from the task names
 * both the draft storage and the client, while the redemption protocol gets its own storage,
 * digest and source of request keys.
 */
import { API_URL, apiRequest } from '../../../core/api';
import { uuid } from '../../../core/ids';
import { textDigest } from '../../../core/journal/fingerprints';
import { businessActionStorage, redemptionOperationStorage } from '../businessActionStorage';
import {
  growthManagement,
  growthManagementEnabled,
  iosRedemptionOperationV1Enabled,
} from './growthManagement';
import type { ManagedOperation } from './managedPlans';

export interface GrowthTask {
  operation: ManagedOperation;
  token: string;
  accountId: string;
  communityId: string;
  /** The code to disable, or the contribution to review. */
  targetId?: string;
  batchId?: string;
}

/**
 * Disabling code c1 in community m1 gives manage:disable:m1:c1, and a task without a target ends
 * in new. The batch id is not part of it.
 */
export const draftScopeOf = ({ operation, communityId, targetId }: GrowthTask) =>
  `manage:${operation}:${communityId}:${targetId ?? 'new'}`;

/** The client on this phone's own server, storage and switches. */
export function openGrowthManagement(task: GrowthTask, current: () => boolean) {
  const { operation, token, accountId, communityId } = task;
  const scope = draftScopeOf(task);
  return growthManagement({
    operation,
    accountId,
    communityId,
    scope,
    current,
    enabled: () => growthManagementEnabled(),
    request: (path, options) => apiRequest(path, options, token),
    ...businessActionStorage(accountId, scope),
    protocol: {
      apiUrl: API_URL,
      storage: redemptionOperationStorage,
      digest: textDigest,
      requestKey: uuid,
      // A function, so the switch is asked at each check and not once when the client opens.
      enabled: () => iosRedemptionOperationV1Enabled(),
    },
  });
}
