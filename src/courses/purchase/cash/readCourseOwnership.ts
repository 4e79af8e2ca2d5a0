import { ensure } from '../../../core/ensure';
import { isUsableEntitlement } from '../../entitlement/courseEntitlement';
import type { AndroidMyCoursesClient } from '../../mine/createAndroidMyCoursesClient';

const PAGE_SIZE = 50;
const LAST_PAGE = 100;

/** Whether the learner has the course, has an entitlement that doesn't open it, or is without one (null). */
export async function readCourseOwnership(
  myCourses: AndroidMyCoursesClient,
  course: { id: string; communityId: string },
  now: () => number,
): Promise<'owned' | 'blocked' | null> {
  for (let page = 1; page <= LAST_PAGE; page += 1) {
    const { items, total } = await myCourses.page(page, PAGE_SIZE);
    const mine = items.find(({ id }) => id === course.id);
    if (mine) {
      ensure(mine.communityId === course.communityId, '课程权益所属社群不一致');
      return isUsableEntitlement(mine.entitlement, now()) ? 'owned' : 'blocked';
    }
    if (page * PAGE_SIZE >= total) return null;
  }
  throw new Error('课程权益未能完整核对');
}
