import type { JsonRecord } from '../../core/json';
import { NonpaymentInputError, refusal } from '../../core/messages/inputErrors';
import { type Checked, is } from '../../core/shape';
import { textOf } from '../../core/text';
import { courseTerms } from '../authoring/courseTerms';

export const courseCreationDraft = is.exact({
  title: is.text(0, 160),
  description: is.text(0, 10_000),
  category: is.text(0, 80),
  validityDays: is.text(0, 4),
  deliveryDueAt: is.text(0, 40),
  plannedLessonCount: is.text(0, 4),
});

/** The form of a new free course, with its texts as they were typed. */
export type CourseCreationDraft = Checked<typeof courseCreationDraft>;

export const checkedCreationDraft = (form: unknown): CourseCreationDraft =>
  courseCreationDraft.require(form, refusal('课程草稿暂不完整，请检查输入'));

/** The form that a creation's body was made from. */
export function draftOfCreationBody(body: JsonRecord): CourseCreationDraft {
  const typed = (value: unknown) => (typeof value === 'number' ? String(value) : textOf(value));
  return {
    title: textOf(body.title),
    description: textOf(body.description),
    category: typeof body.category === 'string' ? body.category : '综合',
    validityDays: typed(body.validityDays),
    deliveryDueAt: textOf(body.deliveryDueAt),
    plannedLessonCount: typed(body.plannedLessonCount ?? 1),
  };
}

export const emptyCourseCreationDraft = (): CourseCreationDraft => draftOfCreationBody({});

export function courseCreationPayload(form: CourseCreationDraft) {
  const draft = checkedCreationDraft(form);
  const title = draft.title.trim();
  const description = draft.description.trim();
  const category = draft.category.trim();
  if (title.length < 2 || !description || !category) {
    throw new NonpaymentInputError('请填写至少两个字的课程名称、课程介绍和分类');
  }

  return {
    title,
    description,
    category,
    priceMinor: 0,
    ...courseTerms(draft, '有效天数须为1至3650，计划课时须为1至5000的整数'),
    status: 'draft',
    chapters: [],
  };
}
