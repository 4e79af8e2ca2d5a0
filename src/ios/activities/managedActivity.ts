import { STATUS_LABELS } from '../../core/messages/statusLabels';
import { type Checked, is } from '../../core/shape';

/** Who manages activities, and in which community. */
export interface ActivityContext {
  token: string;
  accountId: string;
  communityId: string;
}

/** Null counts as absent. */
const optionalText = is.readBy((value) => (typeof value === 'string' ? value : undefined));

const managedActivity = is.record({
  id: is.string,
  communityId: is.string,
  organizerUserId: optionalText,
  status: is.keyOf(STATUS_LABELS.activity),
  isListed: is.boolean,
  settlementReadiness: optionalText,
  updatedAt: is.string,
  registrationCount: is.integer(0),
  title: is.string,
  description: is.string,
  posterUrl: optionalText,
  mode: is.oneOf(['online', 'offline']),
  location: is.string,
  startsAt: is.string,
  endsAt: is.string,
  registrationEndsAt: is.string,
  waitlistEnabled: is.boolean,
  tickets: is.list(
    is.record({ id: is.string, name: is.string, priceMinor: is.integer(0), capacity: is.integer(0) }),
  ),
  registrationFields: is.list(
    is.record({
      key: is.string,
      label: is.string,
      type: is.oneOf(['text', 'textarea', 'select', 'radio', 'checkbox']),
      required: is.boolean,
      placeholder: optionalText,
      options: is.list(is.string),
    }),
  ),
  // Only a conditional save needs this, and refuses by itself without it.
  draftEditing: is.readBy(
    (value) =>
      is.record({ expectedUpdatedAt: is.string, canSave: is.boolean, reason: is.string }).read(value) ??
      undefined,
  ),
});

export type ManagedActivityRecord = Checked<typeof managedActivity>;

export const requireManagedActivity = (
  reply: unknown,
  { communityId }: Pick<ActivityContext, 'communityId'>,
  activityId: string,
): ManagedActivityRecord =>
  managedActivity
    .where((activity) => activity.id === activityId && activity.communityId === communityId)
    .require(reply, () => new Error('活动与当前社群不匹配'));

export const activityPath = (activityId: string, rest: string): string =>
  `/activities/${encodeURIComponent(activityId)}/${rest}`;
