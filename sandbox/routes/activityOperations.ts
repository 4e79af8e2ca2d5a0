/*
 * Lets organisers list their activities, registrations and changes, check people in, and postpone,
 * cancel or complete an activity. Every route first finds its activity or community through a
 * helper that also checks the account's right to manage it, and only then reads or changes the
 * world. The lists come whole or in pages, both from the same helper, so the two can't differ in
 * rights or order. Changes to an activity itself also pass through `unfinishedActivity`.
 */
import { EMPTY_DRAFT, organizerBody } from '../../src/activities/manage/organizer/organizerBody';
import { textOf as anyText } from '../../src/core/text';
import { countedPageOf, found, textOf } from '../answers';
import { refuse, routes } from '../route';
import type { World } from '../world';
import type { Account } from '../world/accounts';
import type { Activity } from '../world/activities';
import { managedActivityView, reviseActivity } from '../world/activityManagement';
import { cancelActivity, postponeActivity } from '../world/activityOperations';
import { registrationChanged, registrationView } from '../world/registrations';
import { managedActivity } from './activityDrafts';
import { managedCommunity } from './communities';

/**
 * The right to manage is checked before the status, so an outsider gets the refusal for that and
 * doesn't learn that the activity is over.
 */
function unfinishedActivity(world: World, id: string, account: Account): Activity {
  const activity = managedActivity(world, id, account);
  if (activity.status === 'completed' || activity.status === 'cancelled') {
    throw refuse(409, 'ACTIVITY_STATUS_CONFLICT', '活动已完成或已取消');
  }
  return activity;
}

/** The server has the rules of the phone's form. */
function postponementOf(body: Record<string, unknown>) {
  // The request calls the reason `message`, while the form calls it `reason`; the other fields
  // have one name in both.
  const form = { ...EMPTY_DRAFT, reason: anyText(body.message) };
  for (const name of ['startsAt', 'endsAt', 'registrationEndsAt', 'location'] as const) {
    form[name] = anyText(body[name]);
  }
  try {
    // Called only because it throws on a bad form. Its result is dropped, and the form itself is
    // returned.
    organizerBody('postpone', form);
  } catch {
    throw refuse(400, 'VALIDATION_ERROR', '延期资料无效');
  }
  return form;
}

const registrationsOf = (world: World, id: string, account: Account) =>
  world.registrations.ofActivity(managedActivity(world, id, account).id);

function activitiesOf(world: World, communityId: string, account: Account): Activity[] {
  const { id } = managedCommunity(world, communityId, account, 'activity.manage');
  // Newest first. Comparing as text gives the order of time only while all timestamps share one
  // sortable format.
  return world.activities.of(id).sort((a, b) => b.createdAt.localeCompare(a.createdAt));
}

function changesOf(world: World, activityId: string, account: Account) {
  const { id } = managedActivity(world, activityId, account);
  return world.activityChanges.filter((change) => change.activityId === id);
}

/** What organisers see of their activities, and do with those that are published. */
export const activityOperationRoutes = routes({
  'GET /communities/{id}/activities': ({ params, account }, world) =>
    activitiesOf(world, params.id, account).map((one) => managedActivityView(world, one)),

  'GET /communities/{id}/activities/page': (request, world) =>
    countedPageOf(request, activitiesOf(world, request.params.id, request.account), (one) =>
      managedActivityView(world, one),
    ),

  'GET /activities/{id}/registrations': ({ params, account }, world) =>
    registrationsOf(world, params.id, account).map((one) => registrationView(world, one)),

  'GET /activities/{id}/registrations/page': (request, world) =>
    countedPageOf(request, registrationsOf(world, request.params.id, request.account), (one) =>
      registrationView(world, one),
    ),

  'GET /activities/{id}/changes': ({ params, account }, world) => changesOf(world, params.id, account),

  'GET /activities/{id}/changes/page': (request, world) =>
    countedPageOf(request, changesOf(world, request.params.id, request.account), (change) => change),

  'POST /activity-registrations/{id}/checkin': ({ params, account, body }, world) => {
    const registration = found(world.registrations.byId(params.id), 'REGISTRATION_NOT_FOUND', '报名不存在');
    // The path names a registration, so the right to check it in comes from the activity it
    // belongs to.
    managedActivity(world, registration.activityId, account);
    // A second check-in ends here with a 409, since the first has left the status at 'checked_in'.
    if (registration.status !== 'confirmed') throw refuse(409, 'CHECKIN_CONFLICT', '该报名当前不能签到');
    // Only the typed code is raised to upper case: 'ab12' matches a stored 'AB12', but a stored
    // 'ab12' could never match.
    if (anyText(body.checkinCode).toUpperCase() !== registration.checkinCode) {
      throw refuse(400, 'VALIDATION_ERROR', '签到码不正确');
    }
    Object.assign(registration, { status: 'checked_in', checkedInAt: world.timestamp() });
    // Emitted after the status and time are set, so listeners find the registration already
    // checked in.
    registrationChanged.emit(registration, world);
    return registrationView(world, registration);
  },

  'POST /activities/{id}/postpone': ({ params, account, body }, world) => {
    const activity = unfinishedActivity(world, params.id, account);
    const { reason, ...changes } = postponementOf(body);
    postponeActivity(world, activity, changes, reason);
    return managedActivityView(world, activity);
  },

  'POST /activities/{id}/cancel': ({ params, account, body }, world) => {
    const activity = unfinishedActivity(world, params.id, account);
    const reason = textOf(body.reason);
    if (!reason) throw refuse(400, 'VALIDATION_ERROR', '请填写取消原因');
    cancelActivity(world, activity, reason);
    return managedActivityView(world, activity);
  },

  'POST /activities/{id}/complete': ({ params, account }, world) => {
    const activity = unfinishedActivity(world, params.id, account);
    // An activity that ends at this very moment may already be completed; only a later end is
    // refused.
    if (Date.parse(activity.endsAt) > world.now()) throw refuse(409, 'ACTIVITY_NOT_ENDED', '活动尚未结束');
    for (const registration of world.registrations.ofActivity(activity.id)) {
      // Only those who checked in count as having attended; a registration still 'confirmed' keeps
      // that status.
      if (registration.status === 'checked_in') registration.status = 'attended';
    }
    return managedActivityView(world, reviseActivity(world, activity, { status: 'completed' }));
  },
});
