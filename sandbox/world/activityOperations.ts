/*
 * Postpones or cancels an activity and carries the news to the people registered for it. Both ways
 * revise the activity first, then record the change with its reason, then notify the accounts
 * whose registrations are live. Cancelling goes on to settle the registrations: paid seats wait
 * for a refund verdict, while free seats, unpaid ones and waitlist places end at once. The notice
 * has to go out before that, because it picks its readers by the state their registrations are in.
 */
import type { World } from '../world';
import type { Activity } from './activities';
import { recordActivityChange, reviseActivity } from './activityManagement';
import { endRegistration, isLive, type Registration, registrationChanged } from './registrations';

function tellRegistered(world: World, activity: Activity, title: string, explanation: string): void {
  for (const { accountId } of world.registrations.ofActivity(activity.id).filter(isLive)) {
    world.notifications.tell(accountId, {
      category: 'activity',
      title,
      body: `「${activity.title}」${explanation}`,
      action: { screen: 'activity', entityId: activity.id },
    });
  }
}

export function postponeActivity(world: World, activity: Activity, changes: Partial<Activity>, why: string) {
  // The status stands after the spread, so a status within the changes can't win over 'postponed'.
  reviseActivity(world, activity, { ...changes, status: 'postponed' });
  recordActivityChange(world, activity, 'postponed', why);
  tellRegistered(world, activity, '活动已延期', why);
}

/** The money goes back a little later, when the provider has answered. */
function refund(world: World, registration: Registration): void {
  // The new state is set before the event goes out, so listeners already see 'refunding' and no
  // check-in code.
  Object.assign(registration, { status: 'refunding', checkinCode: null });
  registrationChanged.emit(registration, world);
  world.later.add('ticket refund', (verdict) => {
    if (verdict === 'rejected') return;
    endRegistration(world, registration, 'refunded');
    for (const { order, payment } of world.payments.sales) {
      // The sale is found through its subject, the registration's id; orders in any state but
      // 'paid' stay as they are.
      if (order.subjectId !== registration.id || order.status !== 'paid') continue;
      order.status = 'refunded';
      if (payment) payment.status = 'refunded';
    }
  });
}

export function cancelActivity(world: World, activity: Activity, why: string): void {
  reviseActivity(world, activity, { status: 'cancelled' });
  recordActivityChange(world, activity, 'cancelled', why);
  tellRegistered(world, activity, '活动已取消', why);
  for (const registration of world.registrations.ofActivity(activity.id)) {
    const { status, amountMinor } = registration;
    const hasSeat = status === 'confirmed' || status === 'checked_in';
    // A confirmed seat at 3900 goes to refund, one at 0 ends directly, and a registration already
    // 'refunding' matches neither branch.
    if (hasSeat && amountMinor > 0) refund(world, registration);
    else if (hasSeat || status === 'pending_payment' || status === 'waitlisted') {
      endRegistration(world, registration);
    }
  }
}
