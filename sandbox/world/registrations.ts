/*
 * Keeps the registrations in one list, newest first, and moves them through their statuses.
 * `register` puts a registration at the front and takes a seat if the ticket has one;
 * `endRegistration` gives the seat back and passes it to the waiting list through the same
 * `giveSeat`. Seats are counted in `ticket.remaining`, so both paths must keep that number in step
 * with the statuses. Each change of status made here emits `registrationChanged` after the fields
 * are set. The seeded registrations go straight into the list and neither count seats nor emit.
 */
import { randomUUID } from 'node:crypto';

import { createEvent } from '../events';
import { idOf } from '../ids';
import { addToWorld, type World } from '../world';
import type { Account } from './accounts';
import { type Activity, type Ticket, wasPublished } from './activities';
import { chance } from './chance';
import { timeText } from './time';

/**
 * A new registration starts as `waitlisted`, and `giveSeat` turns it into `pending_payment` or
 * `confirmed`. Apart from the seeds, the functions here don't set `checked_in`, `attended` or
 * `refunding`.
 */
export type RegistrationStatus =
  | 'pending_payment'
  | 'confirmed'
  | 'waitlisted'
  | 'cancelled'
  | 'checked_in'
  | 'attended'
  | 'refunding'
  | 'refunded';

interface Attendee {
  attendeeName: string;
  attendeePhone: string;
  formAnswers: Record<string, unknown>;
}

export interface Registration extends Attendee {
  id: string;
  accountId: string;
  activityId: string;
  ticketTypeId: string;
  status: RegistrationStatus;
  amountMinor: number;
  createdAt: string;
  /**
   * Set while payment is awaited; confirming and ending both clear it.
   */
  paymentExpiresAt: string | null;
  checkedInAt: string | null;
  checkinCode: string | null;
}

/** What the server keeps of a request with a key. A test may change `state` to get the rarer answers. */
export interface RegistrationRequest {
  key: string;
  /** The body as it was sent, since the same key only goes with the same text. */
  body: string;
  registration: Registration;
  completedAt: string;
  state: 'completed' | 'pending' | 'unavailable';
}

const PAYMENT_WINDOW_MS = 30 * 60_000;

/** A registration was made, or its status has changed. */
export const registrationChanged = createEvent<Registration>();

/**
 * `refunding` still counts as live, so the seat stays taken until the refund is done.
 */
export const isLive = ({ status }: Registration): boolean => status !== 'cancelled' && status !== 'refunded';

/**
 * An id that begins with `3f2a9c1e-` gives `3F2A9C1E`.
 */
const checkinCodeOf = (id: string) => id.slice(0, 8).toUpperCase();

function createRegistration(account: Account, activity: Activity, ticket: Ticket, at: string): Registration {
  return {
    id: randomUUID(),
    accountId: account.id,
    activityId: activity.id,
    ticketTypeId: ticket.id,
    attendeeName: account.nickname,
    attendeePhone: account.phone,
    formAnswers: {},
    status: 'waitlisted',
    amountMinor: ticket.priceMinor,
    createdAt: at,
    paymentExpiresAt: null,
    checkedInAt: null,
    checkinCode: null,
  };
}

/** Registers for a seat, or for the waiting list when there is none. A test calls it for "another device". */
export function register(
  world: World,
  account: Account,
  activity: Activity,
  ticket: Ticket = activity.tickets[0]!,
  attendee?: Attendee,
): Registration {
  // `attendee` is spread last so that its name, phone and answers replace those taken from the
  // account; without one the spread adds nothing.
  const registration = { ...createRegistration(account, activity, ticket, world.timestamp()), ...attendee };
  // Must go to the front, because `endRegistration` finds the longest wait by searching from the
  // back.
  world.registrations.all.unshift(registration);
  if (ticket.remaining > 0) giveSeat(world, registration, ticket);
  else registrationChanged.emit(registration, world);
  return registration;
}

/**
 * Doesn't check that a seat is left: `register` tests `remaining` first, and `endRegistration` has
 * just added one. The seat is taken before payment, so an unpaid registration holds it too.
 */
function giveSeat(world: World, registration: Registration, ticket: Ticket): void {
  ticket.remaining -= 1;
  // A free ticket skips payment, and `confirmRegistration` emits for it, so there is one event and
  // not two.
  if (registration.amountMinor === 0) return confirmRegistration(world, registration);
  registration.status = 'pending_payment';
  registration.paymentExpiresAt = timeText(world.now() + PAYMENT_WINDOW_MS);
  registrationChanged.emit(registration, world);
}

/** The seat is the member's: it was free, or it has been paid. */
export function confirmRegistration(world: World, registration: Registration): void {
  registration.status = 'confirmed';
  registration.paymentExpiresAt = null;
  registration.checkinCode = checkinCodeOf(registration.id);
  registrationChanged.emit(registration, world);
}

/** A seat that comes free goes to whoever has waited longest, unless the activity is off. */
export function endRegistration(
  world: World,
  registration: Registration,
  status: 'cancelled' | 'refunded' = 'cancelled',
): void {
  // Read before the status is overwritten, since afterwards `isLive` would be false and no seat
  // would come back. For the same reason, ending a registration twice frees its seat once.
  const heldSeat = isLive(registration) && registration.status !== 'waitlisted';
  Object.assign(registration, { status, paymentExpiresAt: null, checkinCode: null });
  registrationChanged.emit(registration, world);

  const activity = world.activities.byId(registration.activityId);
  const ticket = activity?.tickets.find(({ id }) => id === registration.ticketTypeId);
  if (!activity || !ticket || !heldSeat) return;
  ticket.remaining += 1;
  // With waiters from Thursday, Wednesday and Tuesday in that order, this picks Tuesday's,
  // provided the ticket type is the same. `remaining` goes from 0 to 1 above and back to 0 in
  // `giveSeat`.
  const next = world.registrations.all.findLast(
    (other) => other.ticketTypeId === ticket.id && other.status === 'waitlisted',
  );
  if (next && activity.status !== 'cancelled') giveSeat(world, next, ticket);
}

/** A registration as its member and the organisers see it. */
export function registrationView(world: World, registration: Registration) {
  // Every field not taken out here reaches the view, so a new private field on `Registration` has
  // to be named in this line. A phone `13900001234` is shown as `139****1234`.
  const { accountId, attendeePhone, ...shown } = registration;
  return {
    ...shown,
    userId: accountId,
    activityTitle: world.activities.byId(registration.activityId)?.title ?? '',
    attendeePhoneMasked: `${attendeePhone.slice(0, 3)}****${attendeePhone.slice(-4)}`,
  };
}

/** `lin` has registrations in every state. */
const OF_LIN: [title: string, RegistrationStatus][] = [
  ['春播种子交换会', 'confirmed'],
  ['夜爬看日出', 'confirmed'],
  ['堆肥手作课', 'pending_payment'],
  ['老城走读：只走小路', 'waitlisted'],
  ['方言录音志愿者培训', 'cancelled'],
  ['老卤分家', 'cancelled'],
  ['线上一起做饭：二十分钟晚餐', 'checked_in'],
  ['净山行动', 'attended'],
  ['读书会两周年', 'attended'],
  ['对账早餐', 'refunding'],
  ['拆一台旧收音机', 'refunded'],
];

const OF_VISITORS: RegistrationStatus[] = [
  ...Array<RegistrationStatus>(9).fill('checked_in'),
  'cancelled',
  'cancelled',
  'waitlisted',
  'pending_payment',
  'attended',
  'refunding',
  'refunded',
];

function createRegistrations({ accounts, activities, communities, startedAt }: World) {
  function seed(account: Account, activity: Activity, status: RegistrationStatus): Registration {
    const name = `registration of ${account.nickname} for ${activity.title}`;
    const id = idOf(name);
    const opened = Date.parse(activity.createdAt);
    const closed = Math.min(startedAt, Date.parse(activity.registrationEndsAt));
    // With ten days between the two moments and a chance of 0.3, the registration is made three
    // days after the activity was created.
    const createdAt = timeText(opened + chance(name) * (closed - opened));
    const hasCome = status === 'checked_in' || status === 'attended';
    return {
      ...createRegistration(account, activity, activity.tickets[0]!, createdAt),
      id,
      status,
      paymentExpiresAt: status === 'pending_payment' ? timeText(startedAt + PAYMENT_WINDOW_MS) : null,
      checkedInAt: hasCome ? activity.startsAt : null,
      checkinCode: hasCome || status === 'confirmed' ? checkinCodeOf(id) : null,
    };
  }

  // `chen` has more than one page of them, and `zhou` has none.
  const plain = activities.all.filter((one) => wasPublished(one) && one.tickets[0]?.priceMinor === 0);
  const ofChen = plain.filter(
    ({ communityId, tickets }) => communityId !== communities.reading.id && tickets[0]!.remaining > 1,
  );
  const demoPeople = [accounts.lin.id, accounts.chen.id, accounts.zhou.id];
  // Fills the seats that count as taken, less two: a capacity of 30 with 18 remaining gives at
  // most 10 guests. Members without an account drop out in the last step.
  const guestsOf = ({ communityId, tickets: [ticket] }: Activity) =>
    (communities.byId(communityId)?.firstMembers ?? [])
      .filter(({ accountId }) => !demoPeople.includes(accountId))
      .slice(0, ticket ? Math.max(0, ticket.capacity - ticket.remaining - 2) : 0)
      .flatMap(({ accountId }) => accounts.byId(accountId) ?? []);
  const usualStatus = ({ status }: Activity) =>
    status === 'completed' ? 'attended' : status === 'cancelled' ? 'cancelled' : 'confirmed';

  // Strangers came to the book fair, so that its organisers have several pages and every state before them.
  const fair = activities.titled('冬日旧书市集');
  // Leaves out the fair's own guests, who are seeded below, so that they don't get a second
  // registration for it. The slice keeps `place` within `OF_VISITORS`.
  const visitors = accounts.original
    .filter((account) => !demoPeople.includes(account.id) && !guestsOf(fair).includes(account))
    .slice(0, OF_VISITORS.length);

  const all = [
    ...visitors.map((visitor, place) => seed(visitor, fair, OF_VISITORS[place]!)),
    ...OF_LIN.map(([title, status]) => seed(accounts.lin, activities.titled(title), status)),
    ...ofChen.map((activity) => seed(accounts.chen, activity, usualStatus(activity))),
    ...activities.all.flatMap((one) => guestsOf(one).map((guest) => seed(guest, one, usualStatus(one)))),
  ].sort((a, b) => b.createdAt.localeCompare(a.createdAt));
  const requests: RegistrationRequest[] = [];
  return {
    /** The newest first. */
    all,
    requests,
    // The lookups close over this one array, so it must be changed in place; a new array assigned
    // to `all` wouldn't reach them.
    byId: (id: string) => all.find((one) => one.id === id) ?? null,
    ofAccount: (accountId: string) => all.filter((one) => one.accountId === accountId),
    ofActivity: (activityId: string) => all.filter((one) => one.activityId === activityId),
    /** The member's registration for an activity that is neither cancelled nor refunded. */
    live: (accountId: string, activityId: string) =>
      all.find((one) => one.accountId === accountId && one.activityId === activityId && isLive(one)) ?? null,
  };
}

declare module '../world' {
  interface World {
    registrations: ReturnType<typeof createRegistrations>;
  }
}

addToWorld('registrations', createRegistrations);
