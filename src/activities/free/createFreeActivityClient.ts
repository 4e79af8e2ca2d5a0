/*
 * Puts a lock around the free registration operations and passes each on to the module that
 * carries it out, all over one shared scope. Writes are exclusive, and the lookup of an original
 * waits until no write is running. Plain reads of an activity or of the member's registrations
 * take no lock.
 */
import { freeEntryId } from '../../core/ids';
import { exclusiveFreeEntry, readFreeEntryWhenIdle } from '../../core/journal/exclusive';
import { publishApiOrigin } from '../../core/session/publishStorage';
import type { RegistrationAnswers } from '../registration/activityParticipantInput';
import { cancelFree } from './cancelFree';
import { createFreeActivityScope, type FreeActivityOptions } from './freeActivityScope';
import { recoveryOf, retryFreeOriginal } from './freeOriginal';
import { registerFree } from './registerFree';

/** A member's free registrations. An account makes one write at a time, over all its activities. */
export function createFreeActivityClient(options: FreeActivityOptions) {
  // The key names the server and the account but no activity, so registering for one activity also
  // blocks cancelling another.
  const lock = `free-activity:${publishApiOrigin(options.apiUrl)}:${options.accountId}`;
  const scope = createFreeActivityScope(options);

  return {
    detail: scope.detail,
    mine: scope.mine,

    register: (activity: string, ticket: string, name: string, phone: string, answers: RegistrationAnswers) =>
      exclusiveFreeEntry(lock, () => {
        const ids = { activityId: freeEntryId(activity), ticketTypeId: freeEntryId(ticket) };
        return registerFree(scope, { ...ids, name, phone, answers });
      }),

    cancel: (registrationId: string, activityId?: string) =>
      exclusiveFreeEntry(lock, () => cancelFree(scope, registrationId, activityId)),

    // Waiting keeps the lookup from reporting a half-finished write.
    lookupOriginalRegistration: (activityId: string) =>
      readFreeEntryWhenIdle(lock, options.isCurrent, () => recoveryOf(scope, activityId).lookup()),

    // A retry sends too, so it takes the same lock as a new registration.
    retryOriginalRegistration: (activityId: string) =>
      exclusiveFreeEntry(lock, () => retryFreeOriginal(scope, activityId)),
  };
}
