import { activityCancellationMessage } from '../../activities/registration/registrationWindows';
import { isSafeInteger, type JsonRecord } from '../../core/json';
import { type Checked, is } from '../../core/shape';
import { textOf } from '../../core/text';

export type OwnRegistration = ReturnType<typeof readOwnRegistration>;

/** An amount that isn't one is null, so that it never passes for free. */
export function readOwnRegistration(entry: JsonRecord & { id: string }) {
  return {
    id: entry.id,
    activityId: textOf(entry.activityId),
    status: textOf(entry.status),
    amountMinor: isSafeInteger(entry.amountMinor, 0) ? entry.amountMinor : null,
    checkinCode: textOf(entry.checkinCode),
  };
}

const activityOf = (activityId: string) =>
  is.record({
    id: is.equal(activityId),
    title: is.readBy(textOf),
    startsAt: is.readBy(textOf),
    location: is.readBy(textOf),
  });

export type RegisteredActivity = Checked<typeof activityOf>;

export const readRegisteredActivity = (reply: unknown, activityId: string): RegisteredActivity =>
  activityOf(activityId).require(reply, () => new Error('活动暂不可查看'));

export const showsCheckinCode = ({ status, checkinCode }: OwnRegistration): boolean =>
  checkinCode !== '' && (status === 'confirmed' || status === 'checked_in');

/** Only a free seat, or a place in the queue for one, is given back without a refund. */
export function canCancel({ status, amountMinor }: OwnRegistration, activity?: RegisteredActivity): boolean {
  const isHeld = status === 'confirmed' || status === 'waitlisted';
  return amountMinor === 0 && isHeld && activity !== undefined && !activityCancellationMessage(activity);
}
