import { freeEntryId } from '../../core/ids';
import { requireCurrentFreeEntry } from '../../core/journal/exclusive';
import { NonpaymentInputError } from '../../core/messages/inputErrors';
import { type ClientContext, ONCE_AND_FRESH, scopedRequest } from '../../core/request/scopedRequest';
import type { TextStorage } from '../../core/session/sessionStorage';
import { createFreeEntryIntentStore } from '../registration/freeEntryIntentStore';
import { hasEnded } from '../registration/registrationStatus';
import { activityRegistrationMessage } from '../registration/registrationWindows';
import type { RegistrationRecoveryPorts } from '../retention/androidRegistrationRecoveryPorts';
import { type ActivityPageRecord, readActivityPageRecord } from './activityPageRecord';
import { type ExpectedRegistration, readOwnRegistration, readOwnRegistrations } from './ownRegistration';

export interface FreeActivityOptions extends ClientContext {
  accountId: string;
  apiUrl: string;
  /** Holds the records of free entries. */
  storage: TextStorage;
  /** Free registration is released for this build. */
  freeOnlyEnabled?: boolean;
  /** With these, a registration is stored as an original request and sent under a key. */
  originalRequestRecovery?: RegistrationRecoveryPorts & { communityId: string };
}

export type FreeActivityScope = ReturnType<typeof createFreeActivityScope>;

/** The requests and records that the operations of a free-activity client share. */
export function createFreeActivityScope(options: FreeActivityOptions) {
  const { accountId, token, isCurrent } = options;

  function check(): void {
    requireCurrentFreeEntry(isCurrent);
    if (!accountId || !token) throw new NonpaymentInputError('账号或页面已变化，请重新进入');
  }
  const scopedFreeRequest = scopedRequest({ ...options, check }, ONCE_AND_FRESH);

  const mine = async () => readOwnRegistrations(await scopedFreeRequest('/me/activities'));

  return {
    options,
    check,
    send: scopedFreeRequest,
    /** Fails with the server's refusal also when the member has gone meanwhile. */
    sendToTheEnd: scopedRequest({ ...options, check, failureFirst: true }, ONCE_AND_FRESH),
    mine,

    async detail(activityId: string, signal?: AbortSignal): Promise<ActivityPageRecord> {
      const id = freeEntryId(activityId);
      return readActivityPageRecord(await scopedFreeRequest(`/activities/${id}`, { signal }), id);
    },

    /** The member's registrations for an activity that are neither cancelled nor refunded. */
    liveFor: async (activityId: string) =>
      (await mine()).filter((one) => one.activityId === activityId && !hasEnded(one)),

    reread: async (expected: ExpectedRegistration & { id: string }) =>
      readOwnRegistration(await scopedFreeRequest(`/activity-registrations/${expected.id}`), expected),

    intentsOf: (entityId: string, isCurrent = options.isCurrent) =>
      createFreeEntryIntentStore({ ...options, isCurrent, kind: 'activity', entityId }),
  };
}

export function requireOpenRegistration(activity: ActivityPageRecord): void {
  const refusal = activityRegistrationMessage(activity);
  if (refusal) throw new NonpaymentInputError(refusal);
}
