/*
 * Checks a reply about a registration request and builds the lookup results that callers act on.
 * `readRegistrationRequest` takes one of two exact shapes, open or completed, and refuses the rest
 * with `originalRefusal`. The three builders cover no original, an unsettled one and a completed
 * one. They all start from the same refusals, so a retry has to be allowed expressly.
 */
import { isDateTime } from '../../core/dateTime';
import { isLowerCaseUuid } from '../../core/ids';
import { is } from '../../core/shape';
import { originalRefusal } from './originalRefusal';
import { REGISTRATION_STATUSES } from './registrationStatus';

/** What the recovery needs of a registration. Its callers read the whole record. */
export interface RecoveredRegistration {
  id: string;
  activityId: string;
  ticketTypeId: string;
  amountMinor: number;
  /**
   * Plain text here, not held to `REGISTRATION_STATUSES`.
   */
  status: string;
}

/**
 * A reply can only say "pending" or "not_found"; `openRequest` refuses the other two, so they have
 * to come from the caller.
 */
type Unsettled = 'pending' | 'not_found' | 'unavailable' | 'unknown';

/** What became of the original. Even "not_found" proves nothing: the request may still be on its way. */
export type RegistrationRequestLookup<Registration = RecoveredRegistration> = (
  | { state: 'empty'; registration: null; ticketId: null; amountMinor: null }
  | { state: Unsettled; registration: null; ticketId: string; amountMinor: number }
  | { state: 'completed'; registration: Registration; ticketId: string; amountMinor: number }
) & { mayRetryOriginalRequest: boolean; mayStartNewIntent: false; provesNotApplied: false };

const NO_NEXT_STEP = {
  mayRetryOriginalRequest: false,
  mayStartNewIntent: false,
  provesNotApplied: false,
} as const;

export const emptyLookup = (): RegistrationRequestLookup<never> => ({
  state: 'empty',
  registration: null,
  ticketId: null,
  amountMinor: null,
  ...NO_NEXT_STEP,
});

/**
 * `mayRetryOriginalRequest` stands after the spread, whose false would otherwise win.
 */
export const unsettledLookup = (
  state: Unsettled,
  { ticketId, amountMinor }: { ticketId: string; amountMinor: number },
  mayRetryOriginalRequest = false,
): RegistrationRequestLookup<never> => ({
  state,
  registration: null,
  ticketId,
  amountMinor,
  ...NO_NEXT_STEP,
  mayRetryOriginalRequest,
});

/**
 * Ticket and amount come from the registration itself, so a price that was revised after the
 * original shows as it was registered.
 */
export const completedLookup = <Registration extends RecoveredRegistration>(
  registration: Registration,
): RegistrationRequestLookup<Registration> => ({
  state: 'completed',
  registration,
  ticketId: registration.ticketTypeId,
  amountMinor: registration.amountMinor,
  ...NO_NEXT_STEP,
});

/**
 * The retry flag must agree with the status: "pending" with true is refused, and so is "not_found"
 * with false.
 */
const openRequest = is
  .exact({
    status: is.oneOf(['pending', 'not_found']),
    provesNotApplied: is.equal(false),
    mayRetryOriginalRequest: is.boolean,
    mayStartNewIntent: is.equal(false),
  })
  .where(({ status, mayRetryOriginalRequest }) => mayRetryOriginalRequest === (status === 'not_found'));

interface AskedRequest {
  requestKey: string;
  activityId: string;
  ticketId: string;
}

/**
 * Built anew for each request, because the reply must repeat the key, activity and ticket that
 * were asked about. A missing record and a null status go together: null with "available" is
 * refused, as is "confirmed" with "unavailable".
 */
const completedRequest = ({ requestKey, activityId, ticketId }: AskedRequest) =>
  is
    .exact({
      status: is.equal('completed'),
      requestKey: is.equal(requestKey),
      activityId: is.equal(activityId),
      ticketTypeId: is.equal(ticketId),
      registrationId: isLowerCaseUuid,
      registrationStatus: is.nullable(is.oneOf(REGISTRATION_STATUSES)),
      recordStatus: is.oneOf(['available', 'unavailable']),
      completedAt: isDateTime,
      mayRetryOriginalRequest: is.equal(false),
      mayStartNewIntent: is.equal(false),
    })
    .where((reply) => (reply.registrationStatus === null) === (reply.recordStatus === 'unavailable'));

export const readRegistrationRequest = (reply: unknown, asked: AskedRequest) =>
  is.either(openRequest, completedRequest(asked)).require(reply, originalRefusal);
