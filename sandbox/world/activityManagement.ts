import { randomUUID } from 'node:crypto';

import { createEvent } from '../events';
import { addToWorld, type World } from '../world';
import { type Activity, activityView } from './activities';
import { timeText } from './time';

/** What the organisers did to an activity after it was published. */
export interface ActivityChange {
  id: string;
  activityId: string;
  type: 'postponed' | 'cancelled' | 'location_changed' | 'unlisted' | 'relisted';
  message: string;
  createdAt: string;
}

export const activityChanged = createEvent<ActivityChange>();

/** Changes an activity. `updatedAt` is its version, so it grows even within one millisecond. */
export function reviseActivity(world: World, activity: Activity, changes: Partial<Activity>): Activity {
  const updatedAt = timeText(Math.max(world.now(), Date.parse(activity.updatedAt) + 1));
  return Object.assign(activity, changes, { updatedAt });
}

/** Notes the revision that was just made among the activity's changes. */
export function recordActivityChange(
  world: World,
  activity: Activity,
  type: ActivityChange['type'],
  message: string,
): void {
  const change = { id: randomUUID(), activityId: activity.id, type, message, createdAt: activity.updatedAt };
  world.activityChanges.unshift(change);
  activityChanged.emit(change, world);
}

export function draftEditingOf({ registrations }: World, { id, status, updatedAt }: Activity) {
  const isDraft = status === 'draft' || status === 'rejected';
  const draftReason = registrations.ofActivity(id).length > 0 ? 'registration_history' : 'editable';
  const reason = isDraft ? draftReason : 'activity_not_draft';
  return { canSave: reason === 'editable', reason, expectedUpdatedAt: updatedAt };
}

/** An activity as its organisers see it. */
export function managedActivityView(world: World, activity: Activity) {
  const registrations = world.registrations.ofActivity(activity.id);
  return {
    ...activityView(world, activity),
    posterUrl: activity.coverUrl,
    waitlistCount: registrations.filter(({ status }) => status === 'waitlisted').length,
    settlementReadiness: activity.status === 'completed' ? 'awaiting_verification' : 'not_ready',
    draftEditing: draftEditingOf(world, activity),
  };
}

declare module '../world' {
  interface World {
    /** The newest first. */
    activityChanges: ActivityChange[];
  }
}

addToWorld('activityChanges', () => []);
