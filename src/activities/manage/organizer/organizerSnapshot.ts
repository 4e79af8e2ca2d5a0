import { haveDistinctIds } from '../../../core/areDistinct';
import { isIsoDateTime } from '../../../core/dateTime';
import { nativeEntityId } from '../../../core/ids';
import { refusal } from '../../../core/messages/inputErrors';
import { STATUS_LABELS } from '../../../core/messages/statusLabels';
import { type Checked, is, type Shape } from '../../../core/shape';
import { isFilledText } from '../../../core/text';
import { REGISTRATION_STATUSES, type RegistrationStatus } from '../../registration/registrationStatus';

const byId = (a: { id: string }, b: { id: string }) => a.id.localeCompare(b.id);

/** The entries of a list, each with an id of its own, in the order of their ids. */
function entriesOf<Entry extends { id: string }>(list: unknown[], entry: Shape<Entry>, misfit: () => Error) {
  const entries = list.map((item) => entry.require(item, misfit));
  if (!haveDistinctIds(entries)) throw misfit();
  for (const { id } of entries) nativeEntityId(id);
  return entries.sort(byId);
}

export function readOrganizerActivity(reply: unknown, activityId: string, communityId: string) {
  const activity = is
    .record({
      id: is.equal(activityId),
      communityId: is.equal(communityId),
      title: isFilledText,
      status: is.keyOf(STATUS_LABELS.activity),
      startsAt: isIsoDateTime,
      endsAt: isIsoDateTime,
      registrationEndsAt: isIsoDateTime,
      location: is.string,
      updatedAt: isIsoDateTime,
      tickets: is.list(is.unknown, 1),
    })
    .require(reply, refusal('活动与费用资料无法核对'));
  const ticket = is.record({ id: is.readBy(nativeEntityId), priceMinor: is.integer(0) });
  return { ...activity, tickets: entriesOf(activity.tickets, ticket, refusal('活动票种费用无法核对')) };
}

export type OrganizerActivity = ReturnType<typeof readOrganizerActivity>;

export function readAffectedRegistrations(reply: unknown, activity: OrganizerActivity) {
  const registration = is.record({
    id: is.string,
    activityId: is.equal(activity.id),
    ticketTypeId: is.oneOf(activity.tickets.map(({ id }) => id)),
    status: is.oneOf(REGISTRATION_STATUSES),
    amountMinor: is.integer(0),
  });
  const list = is.list(is.unknown).require(reply, refusal('受影响报名无法完整核对'));
  return entriesOf(list, registration, refusal('受影响报名与费用无法核对'));
}

const changeOf = (activityId: string) =>
  is.record({
    id: is.string,
    activityId: is.equal(activityId),
    type: is.oneOf(['postponed', 'cancelled', 'location_changed', 'unlisted', 'relisted']),
    message: is.string,
    createdAt: isIsoDateTime,
  });

/** The newest first; those of the same moment stay in the order of their ids. */
export function readActivityChanges(reply: unknown, activityId: string) {
  const list = is.list(is.unknown).require(reply, refusal('活动变更记录无法核对'));
  const changes = entriesOf(list, changeOf(activityId), refusal('活动变更记录与原活动不符'));
  return changes.sort((a, b) => b.createdAt.localeCompare(a.createdAt) || byId(a, b));
}

export interface OrganizerSnapshot {
  activity: OrganizerActivity;
  registrations: ReturnType<typeof readAffectedRegistrations>;
  changes: Checked<typeof changeOf>[];
  /** Equal texts mean that nothing has changed between two reads. */
  baseline: string;
}

export const isOver = ({ status }: OrganizerActivity): boolean =>
  status === 'completed' || status === 'cancelled';

/** Whom a change would concern. */
export function impactOf({ registrations }: OrganizerSnapshot) {
  const having = (...statuses: RegistrationStatus[]) =>
    registrations.filter(({ status }) => statuses.includes(status));
  return {
    notifiedCount: registrations.length - having('cancelled', 'refunded').length,
    cancellationCount: having('pending_payment', 'confirmed', 'waitlisted', 'checked_in').length,
    paidRefundCount: having('confirmed', 'checked_in').filter(({ amountMinor }) => amountMinor > 0).length,
    alreadyRefundingCount: having('refunding').length,
    attendedCount: having('attended').length,
  };
}
