import { routes } from '../route';
import type { World } from '../world';
import type { Account } from '../world/accounts';
import { type Course, lessonCount, managedCourseView } from '../world/courses';
import { learnersOf } from '../world/learners';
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

  'GET /courses/{id}/operations'({ account, params }, world) {
    const course = managedCourse(world, params.id, account);
    const { id, communityId, title, status, saleStatus } = course;
    const learners = learnersOf(world, course);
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
  },
});
