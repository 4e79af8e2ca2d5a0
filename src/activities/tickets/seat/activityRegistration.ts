/*
 * Checks registrations from the server before other code relies on them, and turns whatever
 * doesn't fit into one refusal that warns against registering again. The same record shape serves
 * the single read, the member's list and the reply to a request. The list and the reply are also
 * tied to the activity asked about; a single read leaves that comparison to its callers.
 */
import { isDateTime } from '../../../core/dateTime';
import { nativeEntityId } from '../../../core/ids';
import { refusal } from '../../../core/messages/inputErrors';
import { type Checked, is } from '../../../core/shape';
import { hasEnded, REGISTRATION_STATUSES } from '../../registration/registrationStatus';

export const unconfirmedRegistration = refusal('报名结果尚未确认，请核对原记录，不要重复报名');

/**
 * An amount of 0 passes here. Whether the amount is the one the member accepted is decided later,
 * in `registrationState`.
 */
const registration = is.record({
  id: is.readBy(nativeEntityId),
  activityId: is.readBy(nativeEntityId),
  ticketTypeId: is.readBy(nativeEntityId),
  attendeeName: is.filled(80),
  attendeePhoneMasked: is.text(0, 40),
  status: is.oneOf(REGISTRATION_STATUSES),
  amountMinor: is.integer(0),
  createdAt: isDateTime,
  paymentExpiresAt: is.nullable(isDateTime),
  checkedInAt: is.nullable(isDateTime),
  checkinCode: is.nullable(is.string),
});

export type ActivityRegistration = Checked<typeof registration>;

export const readPaidActivityRegistration = (value: unknown): ActivityRegistration =>
  registration.require(value, unconfirmedRegistration);

/** One bad entry refuses the list: it might be the registration that must not be made again. */
export const readActiveRegistrations = (reply: unknown, activityId: string): ActivityRegistration[] =>
  is
    .list(registration)
    .require(reply, unconfirmedRegistration)
    .filter((one) => one.activityId === activityId && !hasEnded(one));

/** The registration in the answer to a request without a key. */
export const readRegisterReply = (reply: unknown, activityId: string): ActivityRegistration =>
  is
    .record({
      outcome: is.oneOf(['checkout_required', 'waitlisted', 'confirmed', 'already_registered']),
      registration: registration.where((one) => one.activityId === activityId),
    })
    .require(reply, unconfirmedRegistration).registration;
