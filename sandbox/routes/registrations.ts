/*
 * Registers members for activities, lists their registrations and lets them cancel. Registering
 * first looks for an earlier request with the same key, then for a live registration, and creates
 * a new one only when neither exists. Accepted keys are kept in registrations.requests together
 * with the body text, and the request lookup answers from there. Registrations are checked against
 * the caller's account before they are shown or ended.
 */
import { countedPageOf, found, textOf } from '../answers';
import { refuse, routes } from '../route';
import type { World } from '../world';
import type { Account } from '../world/accounts';
import type { Activity } from '../world/activities';
import { endRegistration, register, type Registration, registrationView } from '../world/registrations';
import { publishedActivity } from './activities';

type Body = Record<string, unknown>;

/**
 * A registration of another account is answered like one that does not exist.
 */
export function ownRegistration({ registrations }: World, account: Account, id: string): Registration {
  const registration = registrations.byId(id);
  const own = registration?.accountId === account.id ? registration : null;
  return found(own, 'ACTIVITY_REGISTRATION_NOT_FOUND', '报名记录不存在');
}

/**
 * Key, account and activity must all match, so one key used for two activities counts as two
 * requests.
 */
const requestOf = ({ registrations }: World, account: Account, activityId: string, key: unknown) =>
  registrations.requests.find(
    ({ key: its, registration }) =>
      its === key && registration.accountId === account.id && registration.activityId === activityId,
  );

/**
 * Checks what the attendee entered before anything is stored. The phone number must have 11
 * digits, starting with 1 and then a digit from 3 to 9.
 */
function attendeeOf(body: Body, activity: Activity) {
  const attendeeName = textOf(body.attendeeName);
  const attendeePhone = textOf(body.attendeePhone) ?? '';
  // A null counts as an object here, and spreading it gives an empty one, so the required fields
  // below are then reported as open.
  const formAnswers: Body = typeof body.formAnswers === 'object' ? { ...body.formAnswers } : {};
  if (!attendeeName || !/^1[3-9]\d{9}$/.test(attendeePhone)) {
    throw refuse(400, 'VALIDATION_ERROR', '请填写参加人姓名和手机号');
  }
  // The first required field without text is named in the refusal, so several gaps show up one at
  // a time.
  const open = activity.registrationFields.find(({ key, required }) => required && !textOf(formAnswers[key]));
  if (open) throw refuse(400, 'VALIDATION_ERROR', `请填写${open.label}`);
  return { attendeeName, attendeePhone, formAnswers };
}

/**
 * The checks go from the activity to the ticket, the price and the seats, and attendeeOf runs
 * last, as an argument, before register is entered. A refusal therefore takes no seat.
 */
function registerAsAsked(world: World, account: Account, activity: Activity, body: Body): Registration {
  const isOpen = activity.isListed && ['published', 'postponed'].includes(activity.status);
  // Registration is already closed at the very moment of its end time.
  if (!isOpen || Date.parse(activity.registrationEndsAt) <= world.now()) {
    throw refuse(409, 'ACTIVITY_REGISTRATION_CLOSED', '活动当前不接受报名');
  }
  const ticket = found(
    activity.tickets.find(({ id }) => id === body.ticketTypeId),
    'ACTIVITY_TICKET_NOT_FOUND',
    '票种不存在',
  );
  if (body.freeOnly === true && ticket.priceMinor > 0) {
    throw refuse(409, 'ACTIVITY_REGISTRATION_FREE_ONLY_PRICE_CHANGED', '该票种已不再免费');
  }
  // A client may send the price it showed. If it showed 5000 and the ticket now costs 6000, the
  // request is refused and the member does not register at an unseen price. Without the field the
  // check is skipped.
  if (body.expectedPriceMinor !== undefined && body.expectedPriceMinor !== ticket.priceMinor) {
    throw refuse(409, 'ACTIVITY_REGISTRATION_PRICE_CHANGED', '票价已变化');
  }
  // With a waiting list a full ticket does not stop the request, and register gets to deal with
  // it.
  if (ticket.remaining === 0 && !activity.waitlistEnabled) {
    throw refuse(409, 'ACTIVITY_TICKET_SOLD_OUT', '该票种名额已满');
  }
  return register(world, account, activity, ticket, attendeeOf(body, activity));
}

/** A member's own registrations for activities. */
export const registrationRoutes = routes({
  'GET /me/activities': ({ account }, world) =>
    world.registrations.ofAccount(account.id).map((one) => registrationView(world, one)),

  'GET /me/activities/page': (request, world) =>
    countedPageOf(request, world.registrations.ofAccount(request.account.id), (one) =>
      registrationView(world, one),
    ),

  // A refused request leaves no trace, so its key can come again.
  'POST /activities/{id}/register': ({ account, params, headers, body }, world) => {
    const activity = publishedActivity(world, params.id);
    const key = headers['idempotency-key'];
    // Bodies are compared as text, so a repeat must carry the same values in the same member
    // order.
    const text = JSON.stringify(body);
    const earlier = requestOf(world, account, activity.id, key);
    if (earlier && earlier.body !== text) {
      throw refuse(409, 'ACTIVITY_REGISTRATION_REQUEST_CHANGED', '报名请求与原记录不一致');
    }
    // A member already registered under another key gets that registration back, and no second one
    // is made.
    const known = earlier?.registration ?? world.registrations.live(account.id, activity.id);
    const registration = known ?? registerAsAsked(world, account, activity, body);
    // The new key is recorded even when it led to an existing registration, so a repeat of it
    // finds its request.
    if (key && !earlier) {
      const completedAt = world.timestamp();
      world.registrations.requests.push({ key, body: text, registration, completedAt, state: 'completed' });
    }
    // This outcome is used only for a registration made just now. A repeat of the same request is
    // answered with already_registered.
    const outcome = registration.status === 'pending_payment' ? 'checkout_required' : registration.status;
    return {
      outcome: known ? 'already_registered' : outcome,
      registration: registrationView(world, registration),
    };
  },

  'GET /activities/{id}/registration-requests/{key}': ({ account, params }, world) => {
    const request = requestOf(world, account, params.id, params.key);
    // An unknown key may be sent again with the original request, while a pending one has to wait.
    // Neither answer proves that nothing was applied.
    if (!request || request.state === 'pending') {
      return {
        status: request ? 'pending' : 'not_found',
        provesNotApplied: false,
        mayRetryOriginalRequest: !request,
        mayStartNewIntent: false,
      };
    }
    // The registration's status is given only for a completed request. In other states the record
    // is marked unavailable.
    const { registration, state } = request;
    return {
      status: 'completed',
      requestKey: request.key,
      activityId: registration.activityId,
      ticketTypeId: registration.ticketTypeId,
      registrationId: registration.id,
      registrationStatus: state === 'completed' ? registration.status : null,
      recordStatus: state === 'completed' ? 'available' : 'unavailable',
      completedAt: request.completedAt,
      mayRetryOriginalRequest: false,
      mayStartNewIntent: false,
    };
  },

  'GET /activity-registrations/{id}': ({ account, params }, world) =>
    registrationView(world, ownRegistration(world, account, params.id)),

  'POST /activity-registrations/{id}/cancel': ({ account, params }, world) => {
    const registration = ownRegistration(world, account, params.id);
    const { status, amountMinor, activityId } = registration;
    // Cancelling twice is no error: the second call changes nothing and returns the same view.
    if (status !== 'cancelled') {
      // Someone waiting or yet to pay can cancel, and so can a confirmed attendee whose amount is
      // 0, as after redeeming a code. A confirmed registration with an amount of 5000 is refused.
      const costsNothing =
        ['waitlisted', 'pending_payment'].includes(status) || (status === 'confirmed' && amountMinor === 0);
      // From the start time on, even a registration that cost nothing can no longer be cancelled.
      const hasBegun = Date.parse(publishedActivity(world, activityId).startsAt) <= world.now();
      if (!costsNothing || hasBegun) {
        throw refuse(409, 'ACTIVITY_REGISTRATION_NOT_CANCELLABLE', '当前报名不可取消');
      }
      endRegistration(world, registration);
    }
    return registrationView(world, registration);
  },
});
