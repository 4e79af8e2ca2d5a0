import { freeEntryId } from '../../core/ids';
import { isRecord } from '../../core/json';
import { FreeEntryIntentError } from '../../core/messages/inputErrors';
import { type CourseEntitlement, isHeldEntitlement, readCourseDiamondEntitlement } from './courseEntitlement';

/** The entitlement that opens a course, from the learner's course list; null when none does. */
export function readOwnedCourseEntitlement(courses: unknown, courseId: string): CourseEntitlement | null {
  const id = freeEntryId(courseId);
  const owned = listOf(courses).filter((item) => item.courseId !== '' && freeEntryId(item.courseId) === id);
  if (owned.length > 1) throw new FreeEntryIntentError('当前权益记录不唯一，请联系管理员核对');
  if (!owned[0]) return null;
  const entitlement = readCourseDiamondEntitlement(owned[0].entitlement, id);
  return isHeldEntitlement(entitlement) ? entitlement : null;
}

function listOf(courses: unknown): { courseId: string; entitlement: unknown }[] {
  const incomplete = () => new FreeEntryIntentError('当前权益读取不完整，请稍后查询原结果');
  if (!Array.isArray(courses)) throw incomplete();
  return courses.map((item: unknown) => {
    if (!isRecord(item) || !isRecord(item.course) || typeof item.course.id !== 'string') throw incomplete();
    return { courseId: item.course.id, entitlement: item.entitlement };
  });
}
