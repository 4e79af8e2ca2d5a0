import { randomUUID } from 'node:crypto';

import { activityEditPayload } from '../../src/activities/manage/draft/activityEditPayload';
import { recordOf } from '../../src/core/json';
import { found, textOf } from '../answers';
import { refuse, routes, type SandboxRequest } from '../route';
import type { World } from '../world';
import type { Account } from '../world/accounts';
import type { Activity } from '../world/activities';
import {
  draftEditingOf,
  managedActivityView,
  recordActivityChange,
  reviseActivity,
} from '../world/activityManagement';
import { managedCommunity } from './communities';

type ActivityRequest = SandboxRequest<'id', Account>;

/** An activity in any state, or a 403 if the account doesn't manage its community's activities. */
export function managedActivity(world: World, id: string, account: Account): Activity {
  const activity = found(world.activities.byId(id), 'ACTIVITY_NOT_FOUND', '活动不存在');
  managedCommunity(world, activity.communityId, account, 'activity.manage');
  return activity;
}

/** The server has the rules of the phone's form, so the body is put to them as if it had been typed. */
function payloadOf(body: Record<string, unknown>) {
  const typed = (Array.isArray(body.tickets) ? body.tickets : []).map(recordOf).map((ticket) => ({
    ...ticket,
    price: (Number(ticket.priceMinor) / 100).toFixed(2),
    capacity: String(ticket.capacity),
  }));
  try {
    return activityEditPayload({ posterUrl: '', registrationFields: [], ...body, tickets: typed });
  } catch (error) {
    throw refuse(400, 'VALIDATION_ERROR', error instanceof Error ? error.message : '活动资料无效');
  }
}

/** What the body of a creation or of a saved draft says about an activity, or a 400. */
export function activityContentOf(body: Record<string, unknown>) {
  const { posterUrl = null, tickets, ...content } = payloadOf(body);
  return {
    ...content,
    coverUrl: posterUrl,
    tickets: tickets.map((ticket) => ({ id: randomUUID(), ...ticket, remaining: ticket.capacity })),
  };
}

/** A write that names no version replaces whatever draft there is. */
function editableDraft({ params, account, body }: ActivityRequest, world: World): Activity {
  const activity = managedActivity(world, params.id, account);
  const { expectedUpdatedAt = activity.updatedAt } = body;
  if (expectedUpdatedAt !== activity.updatedAt || !draftEditingOf(world, activity).canSave) {
    throw refuse(409, 'ACTIVITY_DRAFT_CONFLICT', '活动已变化');
  }
  return activity;
}

function saveDraft(request: ActivityRequest, world: World) {
  const activity = editableDraft(request, world);
  const content = activityContentOf(request.body);
  return managedActivityView(world, reviseActivity(world, activity, { ...content, status: 'draft' }));
}

function changeListing({ params, account, body }: ActivityRequest, world: World, isListed: boolean) {
  const activity = managedActivity(world, params.id, account);
  const reason = textOf(body.reason);
  if (!reason) throw refuse(400, 'VALIDATION_ERROR', '请填写原因');
  const isOpen = ['published', 'registration_closed', 'postponed'].includes(activity.status);
  const hasEnded = Date.parse(activity.endsAt) <= world.now();
  if (!isOpen || activity.isListed === isListed || (isListed && hasEnded)) {
    throw refuse(409, 'ACTIVITY_LISTING_CONFLICT', '当前活动不能调整上下架');
  }
  reviseActivity(world, activity, { isListed });
  recordActivityChange(world, activity, isListed ? 'relisted' : 'unlisted', reason);
  return managedActivityView(world, activity);
}

/** How organisers edit and publish a draft, and take an activity off the lists. */
export const activityDraftRoutes = routes({
  'GET /activities/{id}/manage': ({ params, account }, world) =>
    managedActivityView(world, managedActivity(world, params.id, account)),

  'PATCH /activities/{id}': saveDraft,

  'PUT /activities/{id}/draft': (request, world) => {
    if (!request.body.expectedUpdatedAt) throw refuse(428, 'ACTIVITY_VERSION_REQUIRED', '缺少活动版本');
    return saveDraft(request, world);
  },

  // Within its community an activity needs no review.
  'POST /activities/{id}/review/submit': (request, world) =>
    managedActivityView(world, reviseActivity(world, editableDraft(request, world), { status: 'published' })),

  'POST /activities/{id}/unlist': (request, world) => changeListing(request, world, false),

  'POST /activities/{id}/relist': (request, world) => changeListing(request, world, true),
});
