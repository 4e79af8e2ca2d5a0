import { NonpaymentInputError } from '../../core/messages/inputErrors';
import { type Checked, is } from '../../core/shape';

const HOUR_MS = 3_600_000;

const creationOptions = is.exact({
  posterUrl: is.text(0, 2000),
  mode: is.oneOf(['online', 'offline']),
  endsAt: is.text(0, 80),
  registrationEndsAt: is.text(0, 80),
  waitlistEnabled: is.boolean,
  tickets: is.list(is.exact({ name: is.text(0, 80), price: is.text(0, 16), capacity: is.text(0, 6) }), 1, 10),
  registrationFields: is.list(
    is.exact({
      key: is.text(0, 40),
      label: is.text(0, 60),
      type: is.oneOf(['text', 'textarea', 'select', 'radio', 'checkbox']),
      required: is.boolean,
      placeholder: is.text(0, 120),
      options: is.list(is.text(0, 10_000), 0, 20),
    }),
    0,
    20,
  ),
});

/** What the form of a new activity holds beside title, description, place and start, as it was typed. */
export type ActivityCreationOptions = Checked<typeof creationOptions>;

export function initialActivityCreationOptions(
  startsAt: string,
  price = '0',
  capacity = '30',
): ActivityCreationOptions {
  function hoursAfterStart(hours: number): string {
    const time = new Date(Date.parse(startsAt) + hours * HOUR_MS);
    return Number.isNaN(time.getTime()) ? '' : time.toISOString();
  }
  return {
    posterUrl: '',
    mode: 'offline',
    endsAt: hoursAfterStart(3),
    registrationEndsAt: hoursAfterStart(-2),
    waitlistEnabled: true,
    tickets: [{ name: '标准票', price, capacity }],
    registrationFields: [],
  };
}

export function pickActivityCreationOptions(draft: ActivityCreationOptions): ActivityCreationOptions {
  const { posterUrl, mode, endsAt, registrationEndsAt, waitlistEnabled, tickets, registrationFields } = draft;
  return { posterUrl, mode, endsAt, registrationEndsAt, waitlistEnabled, tickets, registrationFields };
}

export function readActivityCreationOptions(value: unknown): ActivityCreationOptions {
  const incomplete = () => new NonpaymentInputError('本机活动草稿不完整，请保留原记录后重试');
  return pickActivityCreationOptions(creationOptions.require(value, incomplete));
}
