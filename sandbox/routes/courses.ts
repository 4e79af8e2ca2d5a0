import { pageOf } from '../answers';
import { refuse, reply, routes } from '../route';
import type { World } from '../world';
import { type Course, lessonCount } from '../world/courses';
import { type Entitlement, isActive } from '../world/learning';
import { courseView } from '../world/views';

function courseOf(world: World, id: string): Course {
  const course = world.courses.byId(id);
  if (!course) throw refuse(404, 'COURSE_NOT_FOUND', '课程不存在');
  return course;
}

/** A right to a course, as its learner gets it. */
export function entitlementView({ learning, courses, now }: World, entitlement: Entitlement) {
  const { id, accountId, courseId, source, startsAt, expiresAt } = entitlement;
  const active = isActive(entitlement, now());
  const done = learning.progress.filter((one) => one.accountId === accountId && one.courseId === courseId);
  return {
    id,
    courseId,
    source,
    active,
    accessAllowed: active,
    accessReason: active ? '课程权益有效' : '课程权益已到期',
    startsAt,
    expiresAt,
    progressPercent: Math.round((done.length / lessonCount(courses.byId(courseId)!)) * 100),
  };
}

/** One course with its lessons, and what learners do with it. */
export const courseRoutes = routes({
  'GET /courses/{id}': ({ account, params }, world) => {
    const course = courseOf(world, params.id);
    return courseView(world, course, (lesson) =>
      world.learning.mayOpen(course, lesson, account, world.now()),
    );
  },

  'GET /courses/{id}/progress': ({ account, params }, world) => {
    const { entitlementOf, progress } = world.learning;
    const entitlement = entitlementOf(account.id, params.id);
    if (!entitlement || !isActive(entitlement, world.now())) {
      return reply(403, { message: '没有课程学习权益' });
    }
    return progress.filter((one) => one.accountId === account.id && one.courseId === params.id);
  },

  'GET /courses/{id}/reviews': (request, world) => {
    const { id } = courseOf(world, request.params.id);
    return pageOf(
      request,
      world.learning.reviews.filter(({ courseId }) => courseId === id),
    );
  },

  'GET /me/courses': ({ account }, world) =>
    world.learning.entitlements
      .filter(({ accountId }) => accountId === account.id)
      .map((entitlement) => ({
        course: courseView(world, courseOf(world, entitlement.courseId)),
        entitlement: entitlementView(world, entitlement),
      })),
});
