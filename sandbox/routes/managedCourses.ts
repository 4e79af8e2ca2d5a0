import { routes } from '../route';
import type { World } from '../world';
import type { Account } from '../world/accounts';
import { type Course, managedCourseView } from '../world/courses';
import { managedCommunity } from './communities';
import { courseOf } from './courses';

/** Answers the course, or a 403 if the account may not manage the courses of its community. */
export function managedCourse(world: World, id: string, account: Account): Course {
  const course = courseOf(world, id);
  managedCommunity(world, course.communityId, account, 'course.manage');
  return course;
}

/** A course for those who run it. */
export const managedCourseRoutes = routes({
  'GET /courses/{id}/manage': ({ account, params }, world) =>
    managedCourseView(managedCourse(world, params.id, account)),
});
