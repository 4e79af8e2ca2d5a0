import { pageOf } from '../answers';
import { routes } from '../route';
import { activityView } from '../world/activities';

export const activityRoutes = routes({
  // Lists the activities of one community, or of the whole platform.
  'GET /activities/page': (request, world) => {
    const { communityId } = request.query;
    const activities = communityId ? world.activities.of(communityId) : world.activities.all;
    return pageOf(request, activities, (activity) => activityView(world, activity));
  },
});
