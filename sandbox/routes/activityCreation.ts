/*
 * Creates activities in communities that the account manages, and lets a client ask later what its
 * creation made. Both routes turn the stored activity into the managers' view only when they
 * answer.
 */
import { randomUUID } from 'node:crypto';

import { oncePerKey, originalOf } from '../answers';
import { routes } from '../route';
import type { Activity } from '../world/activities';
import { managedActivityView } from '../world/activityManagement';
import { activityContentOf } from './activityDrafts';
import { managedCommunity } from './communities';

/**
 * The second route looks the result up under this text, so it has to be the very key of the first.
 */
const CREATION = 'POST /communities/{id}/activities';

/** Within its community a new activity needs no review. */
export const activityCreationRoutes = routes({
  [CREATION]: (request, world) => {
    const { account, params, body } = request;
    const community = managedCommunity(world, params.id, account, 'activity.create');
    const made = oncePerKey(request, world, () => {
      const activity: Activity = {
        id: randomUUID(),
        communityId: community.id,
        organizerUserId: account.id,
        ...activityContentOf(body),
        status: body.status === 'draft' ? 'draft' : 'published',
        isListed: true,
        createdAt: world.timestamp(),
        updatedAt: world.timestamp(),
      };
      // The newest goes to the front of the list that all communities share.
      world.activities.all.unshift(activity);
      return activity;
    });
    return managedActivityView(world, made);
  },

  'GET /communities/{id}/activities/creation': (request, world) => {
    const original = originalOf<Activity>(request, world, CREATION);
    return original && managedActivityView(world, original);
  },
});
