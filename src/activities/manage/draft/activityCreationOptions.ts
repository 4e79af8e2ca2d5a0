import { refusal } from '../../../core/messages/inputErrors';
import { is } from '../../../core/shape';
import {
  ACTIVITY_MODES,
  type ActivityDraft,
  FIELD_TYPE_LABELS,
  MAX_FIELDS,
  MAX_OPTIONS,
  MAX_TICKETS,
} from './activityDraft';

/** What the form of a new activity keeps beside title, description, place and start. */
export type ActivityCreationOptions = Omit<ActivityDraft, 'title' | 'description' | 'location' | 'startsAt'>;

const HOUR_MS = 3_600_000;

export function initialActivityCreationOptions(
  startsAt: string,
  price = '0',
  capacity = '30',
): ActivityCreationOptions {
  function hoursLater(hours: number): string {
    const time = new Date(Date.parse(startsAt) + hours * HOUR_MS);
    return Number.isNaN(time.getTime()) ? '' : time.toISOString();
  }
  return {
    posterUrl: '',
    mode: 'offline',
    endsAt: hoursLater(3),
    registrationEndsAt: hoursLater(-2),
    waitlistEnabled: true,
    tickets: [{ name: '标准票', price, capacity }],
    registrationFields: [],
  };
}

export function pickActivityCreationOptions(draft: ActivityCreationOptions): ActivityCreationOptions {
  const { posterUrl, mode, endsAt, registrationEndsAt, waitlistEnabled, tickets, registrationFields } = draft;
  return { posterUrl, mode, endsAt, registrationEndsAt, waitlistEnabled, tickets, registrationFields };
}

const storedTicket = is.exact({ name: is.text(0, 80), price: is.text(0, 16), capacity: is.text(0, 6) });
const storedField = is.exact({
  key: is.text(0, 40),
  label: is.text(0, 60),
  type: is.keyOf(FIELD_TYPE_LABELS),
  required: is.boolean,
  placeholder: is.text(0, 120),
  options: is.list(is.text(0, 10_000), 0, MAX_OPTIONS),
});
const storedOptions = is.exact({
  posterUrl: is.text(0, 2000),
  mode: is.oneOf(ACTIVITY_MODES),
  endsAt: is.text(0, 80),
  registrationEndsAt: is.text(0, 80),
  waitlistEnabled: is.boolean,
  tickets: is.list(storedTicket, 1, MAX_TICKETS),
  registrationFields: is.list(storedField, 0, MAX_FIELDS),
});

/** The options of a draft on the phone. They may be half filled in, so only their form is checked. */
export function readActivityCreationOptions(value: unknown): ActivityCreationOptions {
  const damaged = refusal('本机活动草稿不完整，请保留原记录后重试');
  return pickActivityCreationOptions(storedOptions.require(value, damaged));
}
