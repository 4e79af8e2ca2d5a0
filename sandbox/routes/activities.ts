import { found, pageOf } from '../answers';
import { openRoutes, routes } from '../route';
import type { World } from '../world';
import { activityView, isOnShow, wasPublished } from '../world/activities';

/** An activity that members can open. One that was taken off the lists still opens by its address. */
export function publishedActivity({ activities }: World, id: string) {
  const activity = activities.byId(id);
  return found(activity && wasPublished(activity) ? activity : null, 'ACTIVITY_NOT_FOUND', '活动不存在');
}

export const activityRoutes = routes({
  'GET /activities/{id}/recap': ({ params }, world) => {
    const recap = world.recaps.of(publishedActivity(world, params.id).id);
    return found(
      recap?.status === 'published' ? recap : null,
      'ACTIVITY_RECAP_NOT_FOUND',
      '活动回顾尚未发布',
    );
  },
});

/** Anyone may list the activities of one community, or of the whole platform. */
export const activityCatalogRoutes = openRoutes({
  'GET /activities/{id}': ({ params }, world) => activityView(world, publishedActivity(world, params.id)),

  'GET /activities/page': (request, world) => {
    const { communityId } = request.query;
    const activities = communityId ? world.activities.of(communityId) : world.activities.all;
    return pageOf(request, activities.filter(isOnShow), (activity) => ({
      ...activityView(world, activity),
      posterUrl: activity.coverUrl,
    }));
  },
});
