import { recordOf } from '../../core/json';
import { NonpaymentInputError, refusal } from '../../core/messages/inputErrors';
import { STATUS_LABELS } from '../../core/messages/statusLabels';
import { is } from '../../core/shape';
import type { ManagedCourse } from './managedCourse';

const optionalText = is.optional(is.nullable(is.string));

const lesson = is.record({
  id: is.string,
  chapterId: is.string,
  title: is.string,
  type: is.keyOf(STATUS_LABELS.lessonType),
  durationSeconds: is.integer(),
  preview: is.boolean,
  published: is.boolean,
  sortOrder: is.integer(),
  downloadAllowed: is.optional(is.boolean),
  contentUrl: optionalText,
  articleBody: optionalText,
});

const readLessons = (lessons: unknown) =>
  is.list(lesson).require(lessons, refusal('课时信息不完整，请重新加载'));

const course = is.record({
  id: is.string,
  communityId: is.string,
  status: is.keyOf(STATUS_LABELS.course),
  saleStatus: is.keyOf(STATUS_LABELS.sale),
  updatedAt: is.string,
  // A course with an odd version can still be looked at. Each way of writing refuses it in its own words.
  editVersion: is.optional(is.readBy((version) => (typeof version === 'string' ? version : null))),
  title: is.string,
  description: is.string,
  category: is.string,
  priceMinor: is.integer(),
  coverUrl: optionalText,
  validityDays: is.optional(is.nullable(is.integer())),
  deliveryDueAt: optionalText,
  plannedLessonCount: is.integer(),
  lessonCount: is.integer(),
  chapters: is.list(
    is.record({ id: is.string, title: is.string, sortOrder: is.integer(), lessons: is.readBy(readLessons) }),
  ),
});

export function requireSameCourse(reply: unknown, communityId: string, courseId: string): void {
  const named = recordOf(reply);
  if (named.id !== courseId || named.communityId !== communityId) {
    throw new NonpaymentInputError('课程与当前社群不匹配');
  }
}

export const unconfirmedCourse = refusal('课程信息暂时无法确认，请重新加载课程');

export function readManagedCourse(reply: unknown, communityId: string, courseId: string): ManagedCourse {
  requireSameCourse(reply, communityId, courseId);
  return course.require(reply, unconfirmedCourse);
}
