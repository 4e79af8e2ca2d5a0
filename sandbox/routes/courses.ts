/*
 * Shows courses, their reviews and a learner's own entitlements and progress. The first group of
 * routes works for a known account, while the open routes also serve guests and let only courses
 * on show reach them. Lookups by course id go through courseOf, except for progress, which depends
 * on the entitlement alone.
 */
import { found, pageOf } from '../answers';
import { openRoutes, reply, routes } from '../route';
import type { World } from '../world';
import type { Account } from '../world/accounts';
import { courseView, isCourseOnShow } from '../world/courses';
import { isActive, myCourseView } from '../world/learning';

export const courseOf = ({ courses }: World, id: string) =>
  found(courses.byId(id), 'COURSE_NOT_FOUND', '课程不存在');

const entitlementsOf = ({ learning }: World, account: Account) =>
  learning.entitlements.filter(({ accountId }) => accountId === account.id);

/** Courses with their lessons, and what learners do with them. */
export const courseRoutes = routes({
  'GET /courses/{id}/progress': ({ account, params }, world) => {
    const { entitlementOf, progress } = world.learning;
    const entitlement = entitlementOf(account.id, params.id);
    // An unknown course, a missing entitlement and one that is no longer active all end in this
    // same answer.
    if (!entitlement || !isActive(entitlement, world.now())) {
      // This is the server's only refusal without a code.
      return reply(403, { message: '没有课程学习权益' });
    }
    return progress.filter((one) => one.accountId === account.id && one.courseId === params.id);
  },

  'GET /courses/{id}/reviews': (request, world) => {
    // Looking the course up first makes an unknown id an error instead of an empty page.
    const { id } = courseOf(world, request.params.id);
    return pageOf(
      request,
      world.learning.reviews.filter(({ courseId }) => courseId === id),
    );
  },

  'GET /me/courses': ({ account }, world) =>
    entitlementsOf(world, account).map((entitlement) => myCourseView(world, entitlement)),

  'GET /me/courses/page': (request, world) =>
    pageOf(request, entitlementsOf(world, request.account), (entitlement) =>
      myCourseView(world, entitlement),
    ),
});

/** Anyone may list the courses of one community, or of the whole platform. */
export const courseCatalogRoutes = openRoutes({
  'GET /courses/{id}': ({ account, params }, world) => {
    const course = courseOf(world, params.id);
    // For a guest, a course that isn't on show gets the same answer as one that doesn't exist.
    if (!account)
      return courseView(
        world,
        found(isCourseOnShow(course) ? course : null, 'COURSE_NOT_FOUND', '课程不存在'),
      );
    // With an account, mayOpen decides lesson by lesson, using the current time.
    return courseView(world, course, (lesson) =>
      world.learning.mayOpen(course, lesson, account, world.now()),
    );
  },

  'GET /courses/page': (request, world) => {
    const { communityId } = request.query;
    // Either list still passes the on-show filter below, so naming a community reveals nothing
    // more.
    const courses = communityId ? world.courses.of(communityId) : world.courses.all;
    return pageOf(request, courses.filter(isCourseOnShow), (course) => courseView(world, course));
  },
});
