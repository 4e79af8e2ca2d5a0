/*
 * Sets up an activity in the sandbox and opens `lin`'s registration recovery for it, with the real
 * ports and the real request function. The ticket, the scope and the form's fields are prepared
 * once, and each recovery opened afterwards uses them. Tests can replace any option when opening
 * and any field when beginning.
 */
import type { Sandbox } from '../../../sandbox/sandbox';
import { API_URL, apiRequest } from '../../core/api';
import { securePaymentStorage } from '../../core/session/sessionStorage';
import { is } from '../../core/shape';
import { androidRegistrationRecoveryPorts } from '../retention/androidRegistrationRecoveryPorts';
import {
  type ActivityRegistrationRecoveryOptions,
  createActivityRegistrationRecovery,
} from '../registration/createActivityRegistrationRecovery';
import type { RecoveredRegistration } from '../registration/requestLookup';

export type RecoveryChanges = Partial<ActivityRegistrationRecoveryOptions<RecoveredRegistration>>;

const registration = is.record({
  id: is.string,
  activityId: is.string,
  ticketTypeId: is.string,
  amountMinor: is.integer(),
  status: is.string,
});

/** `lin`'s recovery on this phone's own storage, for an open activity whose ticket costs `amountMinor`. */
export function openRecovery({ world }: Pick<Sandbox, 'world'>, token: string, amountMinor: number) {
  const accountId = world.accounts.lin.id;
  const activity = world.activities.titled('方言录音志愿者培训');
  // Changes the sandbox's own ticket, not a copy, so the server sees the same price as the form.
  const ticket = Object.assign(activity.tickets[0]!, { priceMinor: amountMinor, remaining: 5 });
  // With no fields to fill in, the empty answers below are complete.
  activity.registrationFields = [];
  const { communityId, id: activityId } = activity;
  const scope = { apiBaseUrl: API_URL, environment: 'production', accountId, communityId, activityId };
  // A free ticket is marked as free only, while a paid one states the price it expects.
  const fields = {
    ticketTypeId: ticket.id,
    attendeeName: '林晓',
    attendeePhone: '13912345678',
    formAnswers: {},
    ...(amountMinor === 0 ? { freeOnly: true } : { expectedPriceMinor: amountMinor }),
  };

  // The changes are spread last, so they win over the ports as well.
  const open = (changes?: RecoveryChanges) =>
    createActivityRegistrationRecovery({
      ...androidRegistrationRecoveryPorts(API_URL, scope.environment),
      scope,
      token,
      request: apiRequest,
      legacyStorage: securePaymentStorage,
      isCurrent: () => true,
      canSubmit: () => true,
      readRegistration: async (id) =>
        registration.require(await apiRequest(`/activity-registrations/${id}`, {}, token), Error),
      ...changes,
    });

  return {
    scope,
    ticket,
    open,
    // Without a given recovery, each call opens a new one.
    begin: (recovery = open(), otherFields = {}) =>
      recovery.begin(ticket.id, amountMinor, JSON.stringify({ ...fields, ...otherFields })),
  };
}
