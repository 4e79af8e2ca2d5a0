/*
 * Describes a registration row bound to one activity, and builds the path and body of the request
 * that checks it in.
 */
import { REGISTRATION_STATUSES } from '../../activities/registration/registrationStatus';
import { isDateTime } from '../../core/dateTime';
import { type Checked, is } from '../../core/shape';

/** A registration for this activity, as its organisers see it. */
export const registrationOf = (activityId: string) =>
  is.record({
    id: is.text(1, Infinity),
    activityId: is.equal(activityId),
    attendeeName: is.string,
    attendeePhoneMasked: is.string,
    ticketTypeId: is.string,
    amountMinor: is.integer(0),
    status: is.oneOf(REGISTRATION_STATUSES),
    checkinCode: is.nullable(is.string),
    checkedInAt: is.nullable(isDateTime),
    paymentExpiresAt: is.nullable(isDateTime),
    createdAt: isDateTime,
  });

export type ActivityRegistration = Checked<typeof registrationOf>;

/**
 * The row's shape only asks for a non-empty id, so a slash or question mark in it is escaped and
 * can't alter the route.
 */
export const checkinPath = (registrationId: string): string =>
  `/activity-registrations/${encodeURIComponent(registrationId)}/checkin`;

/**
 * A null code is sent as an explicit null, whereas undefined would drop the key from the JSON.
 */
export const checkinRequest = (checkinCode: string | null) => ({
  method: 'POST',
  body: JSON.stringify({ checkinCode }),
});
