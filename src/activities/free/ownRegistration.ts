import { freeEntryId } from '../../core/ids';
import { FreeEntryIntentError } from '../../core/messages/inputErrors';
import { type Checked, is } from '../../core/shape';
import { textOf } from '../../core/text';
import { REGISTRATION_STATUSES } from '../registration/registrationStatus';

/** The ids that a registration must have, in lower case. */
export interface ExpectedRegistration {
  id?: string;
  activityId?: string;
  ticketTypeId?: string;
}

const idLike = (expected?: string) =>
  is.readBy(freeEntryId).where((id) => expected === undefined || id === expected);
const textOrNull = is.readBy(is.string.read);

const registrationLike = (expected: ExpectedRegistration) =>
  is.record({
    id: idLike(expected.id),
    activityId: idLike(expected.activityId),
    ticketTypeId: idLike(expected.ticketTypeId),
    amountMinor: is.integer(0),
    status: is.oneOf(REGISTRATION_STATUSES),
    attendeeName: is.readBy(textOf),
    attendeePhoneMasked: is.readBy(textOf),
    createdAt: is.readBy(textOf),
    paymentExpiresAt: textOrNull,
    checkedInAt: textOrNull,
    checkinCode: textOrNull,
  });

/** A registration of the member, free or paid, of which only the ids, the amount and the status are vouched for. */
export type OwnRegistration = Checked<typeof registrationLike>;

export const readOwnRegistration = (reply: unknown, expected: ExpectedRegistration = {}): OwnRegistration =>
  registrationLike(expected).require(
    reply,
    () => new FreeEntryIntentError('原报名记录不匹配，请查询本人真实记录'),
  );

/** One bad entry refuses all: it might be the registration that must not be made again. */
export const readOwnRegistrations = (reply: unknown): OwnRegistration[] =>
  is
    .list(is.readBy(readOwnRegistration))
    .require(reply, () => new FreeEntryIntentError('本人报名读取不完整，请查询原结果'));

/** Whether it's in a status in which its member may give it up. */
export const isCancellable = (status: unknown): boolean => status === 'confirmed' || status === 'waitlisted';

export interface FreeRegistrationResult {
  outcome: 'confirmed' | 'waitlisted' | 'already_registered';
  registration: OwnRegistration;
  /** Whether the answer to our own request proves it, or only what the server holds now. */
  proof: 'post_receipt' | 'current_record';
}

export const alreadyRegistered = (registration: OwnRegistration): FreeRegistrationResult => ({
  outcome: 'already_registered',
  registration,
  proof: 'current_record',
});
