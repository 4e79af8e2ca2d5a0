import { areDistinct } from '../../core/areDistinct';
import { freeEntryId } from '../../core/ids';
import { isSafeInteger } from '../../core/json';
import { FreeEntryIntentError } from '../../core/messages/inputErrors';
import { type Checked, is } from '../../core/shape';
import { isFilledText, textOf } from '../../core/text';

const registrationField = is
  .record({
    key: is.text(1, Infinity),
    label: is.string,
    required: is.boolean,
    type: is.oneOf(['text', 'textarea', 'select', 'radio', 'checkbox']),
    options: is.list(isFilledText),
    placeholder: is.readBy(textOf),
  })
  .where(({ type, options }) => type === 'text' || type === 'textarea' || options.length > 0);

const registrationFields = is
  .list(registrationField)
  .where((fields) => areDistinct(fields.map(({ key }) => key)));

const mismatch = () => new FreeEntryIntentError('活动资料不匹配，请重新查询');

export function readRegistrationFields(value: unknown) {
  if (!Array.isArray(value)) throw mismatch();
  return registrationFields.require(
    value,
    () => new FreeEntryIntentError('报名题目或选项尚未确认，请刷新活动'),
  );
}

// A price, a count or a date that makes no sense doesn't hide the activity. Whoever needs it refuses it.
const countOrNull = is.readBy((value) => (isSafeInteger(value, 0) ? value : null));

const ticket = is.record({
  id: is.readBy(freeEntryId),
  name: is.readBy(textOf),
  priceMinor: countOrNull,
  remaining: countOrNull,
});

const activityOf = (activityId: string) =>
  is.record({
    id: is.readBy(freeEntryId).where((id) => id === activityId),
    tickets: is.list(ticket),
    registrationFields: is.readBy(readRegistrationFields),
    communityId: is.readBy(freeEntryId),
    title: is.readBy(textOf),
    description: is.readBy(textOf),
    location: is.readBy(textOf),
    startsAt: is.readBy(textOf),
    registrationEndsAt: is.readBy(textOf),
    status: is.readBy(textOf),
    isListed: is.readBy((value) => value === true),
    waitlistEnabled: is.readBy(is.boolean.read),
  });

export type ActivityPageRecord = Checked<typeof activityOf>;
export type ActivityPageTicket = Checked<typeof ticket>;

/** The activity with its ids in lower case, which `activityId` must be in too. */
export const readActivityPageRecord = (reply: unknown, activityId: string): ActivityPageRecord =>
  activityOf(activityId).require(reply, mismatch);

export const ticketOf = ({ tickets }: ActivityPageRecord, ticketId: string | null) =>
  tickets.find(({ id }) => id === ticketId);

/** Whether a seat or a place on the waiting list can be had; null when the server hasn't said. */
export function hasRoom(
  { waitlistEnabled }: Pick<ActivityPageRecord, 'waitlistEnabled'>,
  { remaining }: ActivityPageTicket,
) {
  return remaining === null || waitlistEnabled === null ? null : remaining > 0 || waitlistEnabled;
}
