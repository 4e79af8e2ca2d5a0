import { refusal } from '../../../../core/messages/inputErrors';
import { STATUS_LABELS } from '../../../../core/messages/statusLabels';
import { type Checked, is } from '../../../../core/shape';
import { LESSON_TYPES } from '../../../../courses/authoring/managedCourse';

const optionalText = is.optional(is.nullable(is.string));
const whole = is.integer();

/** Two of these are compared as JSON text, so the order of the fields must never change. */
export const editBase = is.record({
  id: is.string,
  communityId: is.string,
  status: is.keyOf(STATUS_LABELS.course),
  editVersion: is.text(1, Infinity),
  title: is.string,
  description: is.string,
  category: is.string,
  priceMinor: whole,
  validityDays: is.optional(is.nullable(whole)),
  plannedLessonCount: whole,
  deliveryDueAt: optionalText,
  coverUrl: optionalText,
  chapters: is.list(
    is.record({
      id: is.string,
      title: is.string,
      sortOrder: whole,
      lessons: is.list(
        is.record({
          id: is.string,
          chapterId: is.string,
          title: is.string,
          type: is.oneOf(LESSON_TYPES),
          durationSeconds: whole,
          preview: is.boolean,
          published: is.boolean,
          sortOrder: whole,
          articleBody: optionalText,
          contentUrl: optionalText,
          downloadAllowed: is.optional(is.boolean),
        }),
      ),
    }),
  ),
});

/** A frozen copy of the course that an edit began with. It proves later that the course hasn't changed. */
export type CourseEditBase = Checked<typeof editBase>;

export const courseEditBase = (course: unknown): CourseEditBase =>
  editBase.require(course, refusal('当前课程暂不能保存，请重新加载后核对'));
