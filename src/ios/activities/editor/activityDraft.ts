import { isChoiceType, MAX_FIELDS, MAX_TICKETS } from '../../../activities/manage/draft/activityDraft';
import { areDistinct } from '../../../core/areDistinct';
import { hoursAfter, isDateTime } from '../../../core/dateTime';
import { typedYuan } from '../../../core/money';
import { serverNow } from '../../../core/serverClock';
import { type Checked, is } from '../../../core/shape';
import { activityStatusLabel, fieldTypeLabel } from '../activityLabels';
import type { ManagedActivityRecord } from '../managedActivity';

const longText = is.text(0, 50_000);
const shortText = is.text(0, 1000);

const draftTicket = is.record({
  key: is.text(1, 1000),
  /** Only a ticket that came from the server has one. */
  id: is.optional(is.text(1, Infinity)),
  name: shortText,
  price: shortText,
  capacity: shortText,
});
export type DraftTicket = Checked<typeof draftTicket>;

const draftField = is.record({
  key: shortText,
  label: shortText,
  type: is.keyOf(fieldTypeLabel),
  required: is.boolean,
  placeholder: is.optional(shortText),
  options: is.list(shortText, 0, 20),
});
export type DraftField = Checked<typeof draftField>;

const outline = is.record({
  title: longText,
  description: longText,
  posterUrl: longText,
  mode: is.oneOf(['online', 'offline']),
  location: longText,
  startsAt: longText,
  endsAt: longText,
  registrationEndsAt: longText,
  waitlistEnabled: is.boolean,
  tickets: is.list(is.unknown, 0, MAX_TICKETS),
  registrationFields: is.list(is.unknown, 0, MAX_FIELDS),
});

/** An activity as it's typed. */
export interface IOSActivityDraft extends Checked<typeof outline> {
  tickets: DraftTicket[];
  registrationFields: DraftField[];
}

/** Checks the structure of a stored draft. Whether it could be sent is for `activityPayload` to say. */
export function validateActivityDraft(value: unknown): IOSActivityDraft {
  const unreadable = (part: string) => () => new Error(`本机${part}草稿无法读取，请保留原记录`);
  const draft = outline.require(value, unreadable('活动'));
  return {
    ...draft,
    tickets: is
      .list(draftTicket)
      .where((tickets) => areDistinct(tickets.map(({ key }) => key)))
      .require(draft.tickets, unreadable('票种')),
    registrationFields: is.list(draftField).require(draft.registrationFields, unreadable('报名表')),
  };
}

/** A checked draft in the form in which the publish forms keep it: every question has a hint, if only an empty one. */
export function activityDraftCopy(value: unknown): IOSActivityDraft {
  const draft = validateActivityDraft(value);
  const registrationFields = draft.registrationFields.map(({ placeholder = '', options, ...field }) => ({
    ...field,
    placeholder,
    options,
  }));
  return { ...draft, registrationFields };
}

export const hasOptions = ({ type }: DraftField): boolean => isChoiceType(type);

export function emptyActivityDraft(): IOSActivityDraft {
  const now = serverNow();

  return {
    title: '',
    description: '',
    posterUrl: '',
    mode: 'offline',
    location: '',
    startsAt: hoursAfter(now, 48),
    endsAt: hoursAfter(now, 51),
    registrationEndsAt: hoursAfter(now, 46),
    waitlistEnabled: true,
    tickets: [{ key: 'first', name: '参与票', price: '0', capacity: '30' }],
    registrationFields: [],
  };
}

export const draftOfActivity = (activity: ManagedActivityRecord): IOSActivityDraft => ({
  title: activity.title,
  description: activity.description,
  posterUrl: activity.posterUrl ?? '',
  mode: activity.mode,
  location: activity.location,
  startsAt: activity.startsAt,
  endsAt: activity.endsAt,
  registrationEndsAt: activity.registrationEndsAt,
  waitlistEnabled: activity.waitlistEnabled,
  tickets: activity.tickets.map(({ id, name, priceMinor, capacity }) => ({
    key: id,
    id,
    name,
    price: typedYuan(priceMinor),
    capacity: String(capacity),
  })),
  registrationFields: activity.registrationFields.map((field) => ({ ...field, options: [...field.options] })),
});

/** A stored base. Its draft is left to `validateActivityDraft`, which has sentences of its own. */
export const storedEditBase = is.record({
  updatedAt: isDateTime,
  status: is.keyOf(activityStatusLabel),
  registrationCount: is.integer(0),
  draft: is.unknown,
});

/** What the server held when an edit began. */
export interface ActivityEditBase extends Checked<typeof storedEditBase> {
  draft: IOSActivityDraft;
}

export function baseOfActivity(activity: ManagedActivityRecord): ActivityEditBase {
  const { updatedAt, status, registrationCount } = activity;
  return { updatedAt, status, registrationCount, draft: draftOfActivity(activity) };
}
