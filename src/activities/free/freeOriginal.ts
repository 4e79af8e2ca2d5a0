import { freeEntryId } from '../../core/ids';
import { FreeEntryIntentError, NonpaymentInputError } from '../../core/messages/inputErrors';
import { createActivityRegistrationRecovery } from '../registration/createActivityRegistrationRecovery';
import type { RegistrationRequestLookup } from '../registration/requestLookup';
import { hasRoom, ticketOf } from './activityPageRecord';
import { type FreeActivityScope, requireOpenRegistration } from './freeActivityScope';
import { withoutTrailingSlashes } from './freeActivityRegistrationEnabled';
import { alreadyRegistered, type FreeRegistrationResult, type OwnRegistration } from './ownRegistration';

export type FreeOriginalLookup = RegistrationRequestLookup<OwnRegistration>;

/** The keeper of the one registration request that this phone makes for an activity. */
export function recoveryOf({ options, reread }: FreeActivityScope, activity: string) {
  const { originalRequestRecovery: ports, accountId, token, request, isCurrent, onSessionExpired } = options;
  if (ports?.apiBaseUrl !== withoutTrailingSlashes(options.apiUrl)) {
    throw new FreeEntryIntentError('原报名查询尚未开放，请保留原记录');
  }
  const { apiBaseUrl, environment, communityId, enabled, persistence, secureRequestKey } = ports;
  const activityId = freeEntryId(activity);
  return createActivityRegistrationRecovery({
    scope: { apiBaseUrl, environment, accountId, communityId, activityId },
    enabled,
    persistence,
    secureRequestKey,
    token,
    legacyStorage: options.storage,
    isCurrent,
    canSubmit: () => options.freeOnlyEnabled === true && isCurrent(),
    onSessionExpired,
    request,
    readRegistration: (id) => reread({ id, activityId }),
  });
}

/** Only a completed request whose registration is free counts as one. */
export function resultOfOriginal(lookup: FreeOriginalLookup): FreeRegistrationResult {
  const { state, registration, amountMinor, mayRetryOriginalRequest } = lookup;
  if (state !== 'completed' || !registration) {
    throw new FreeEntryIntentError(
      mayRetryOriginalRequest
        ? '原报名暂未查到；仅可明确重试同一原请求，不可重新报名'
        : '原报名结果尚未确认，记录已保留；不会自动重试或付款',
    );
  }
  if (amountMinor !== 0 || registration.amountMinor !== 0) {
    throw new FreeEntryIntentError('原记录不是免费报名，请回原付款入口核对');
  }
  return alreadyRegistered(registration);
}

/** Sends the stored request again if the server doesn't know it and its ticket can still be had for nothing. */
export async function retryFreeOriginal(
  scope: FreeActivityScope,
  activityId: string,
): Promise<FreeRegistrationResult> {
  const recovery = recoveryOf(scope, activityId);
  const lookup = await recovery.lookup();
  if (lookup.state !== 'not_found') return resultOfOriginal(lookup);

  const activity = await scope.detail(activityId);
  const ticket = ticketOf(activity, lookup.ticketId);
  const hasMoved = activity.communityId !== recovery.scope.communityId;
  if (hasMoved || lookup.amountMinor !== 0 || ticket?.priceMinor !== 0) {
    throw new NonpaymentInputError('原票种或票价已变化，原请求已保留，不会重新报名');
  }
  requireOpenRegistration(activity);
  if (!hasRoom(activity, ticket)) throw new NonpaymentInputError('原票种名额尚未确认或已满，原请求已保留');
  return resultOfOriginal(await recovery.retryOriginal());
}
