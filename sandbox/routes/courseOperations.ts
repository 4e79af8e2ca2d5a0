/*
 * Shows staff how a course is running and lets them change its sale status and block learners.
 * Each route obtains the course through managedCourse before doing anything else. The learner
 * figures are worked out from learnersOf for each request, while a block is written onto the
 * learner's entitlement in world.learning. Views are built after a change, so the answer already
 * includes it.
 */
import { isOneOf } from '../../src/core/json';
import { clampedPageOf, found, textOf } from '../answers';
import { refuse, routes, type SandboxRequest } from '../route';
import type { World } from '../world';
import type { Account } from '../world/accounts';
import { type Course, lessonCount } from '../world/courses';
import { type Learner, learnersOf } from '../world/learners';
import { managedCourse } from './managedCourses';

function operationsView(world: World, course: Course) {
  const { id, communityId, title, status, saleStatus } = course;
  const learners = learnersOf(world, course);
  // Blocked learners count here and in the total too. One of three finished gives 33 percent; with
  // no learners the divisor is raised to 1, so the result is 0 and not NaN.
  const completed = learners.filter(({ progressPercent }) => progressPercent === 100);
  return {
    course: { id, communityId, title, status, saleStatus, lessonCount: lessonCount(course) },
    learners: learners.map(({ userId, nickname, progressPercent, accessStatus, blockReason }) => ({
      userId,
      nickname,
      progressPercent,
      blocked: accessStatus === 'blocked',
      blockReason,
    })),
    activeLearnerCount: learners.filter(({ accessStatus }) => accessStatus === 'active').length,
    completedLearnerCount: completed.length,
    completionPercent: Math.round((completed.length * 100) / Math.max(1, learners.length)),
  };
}

/**
 * Splits accessStatus into two flags and drops the original. A status other than active or blocked
 * would leave both false. The review and the time of the block are null when there are none.
 */
function rosterView({ learning }: World, course: Course, { accessStatus, ...learner }: Learner) {
  return {
    ...learner,
    accessActive: accessStatus === 'active',
    review:
      learning.reviews.find(({ courseId, userId }) => courseId === course.id && userId === learner.userId) ??
      null,
    blocked: accessStatus === 'blocked',
    blockedAt: learning.entitlementOf(learner.userId, course.id)?.block?.at ?? null,
  };
}

/**
 * Settles the right to manage the course before looking for the learner. The entitlement is the
 * object to which the callers add a block or from which they remove it.
 */
function learnerOf({ account, params }: SandboxRequest<'id' | 'userId', Account>, world: World) {
  const course = managedCourse(world, params.id, account);
  const entitlement = world.learning.entitlementOf(params.userId, course.id);
  return { course, entitlement: found(entitlement, 'LEARNER_NOT_FOUND', '学员不存在') };
}

/** A running course: its sale and its learners. */
export const courseOperationRoutes = routes({
  'GET /courses/{id}/operations': ({ account, params }, world) =>
    operationsView(world, managedCourse(world, params.id, account)),

  'PATCH /courses/{id}/sale-status'({ account, params, body: { saleStatus } }, world) {
    const course = managedCourse(world, params.id, account);
    if (!isOneOf(['on_sale', 'off_sale'] as const, saleStatus)) {
      throw refuse(400, 'VALIDATION_ERROR', '销售状态无效');
    }
    // Drafts and rejected courses, among others, can't change their sale status; it is publication
    // that puts them on sale.
    if (!['published', 'delivery_submitted', 'delivered'].includes(course.status)) {
      throw refuse(409, 'COURSE_STATUS_CONFLICT', '当前课程不能上下架');
    }
    course.saleStatus = saleStatus;
    return operationsView(world, course).course;
  },

  'POST /courses/{id}/learners/{userId}/block'(request, world) {
    const { course, entitlement } = learnerOf(request, world);
    // A reason that yields no text becomes an empty string and fails the length test below, which
    // accepts 2 to 500 characters.
    const reason = textOf(request.body.reason) ?? '';
    if (reason.length < 2 || reason.length > 500) throw refuse(400, 'VALIDATION_ERROR', '请填写限制原因');
    // Blocking again replaces the earlier reason and time.
    entitlement.block = { reason, at: world.timestamp() };
    return operationsView(world, course);
  },

  'POST /courses/{id}/learners/{userId}/unblock'(request, world) {
    const { course, entitlement } = learnerOf(request, world);
    // Deleting a block that isn't there does nothing, so unblocking twice succeeds.
    delete entitlement.block;
    return operationsView(world, course);
  },

  'GET /courses/{id}/learners/page'(request, world) {
    const course = managedCourse(world, request.params.id, request.account);
    // Ordered by user id, which doesn't change with progress or blocks, so a learner keeps the
    // same place between one page request and the next.
    const learners = learnersOf(world, course).sort((a, b) => (a.userId < b.userId ? -1 : 1));
    return {
      courseId: course.id,
      communityId: course.communityId,
      ...clampedPageOf(request, learners, (learner) => rosterView(world, course, learner)),
    };
  },
});
