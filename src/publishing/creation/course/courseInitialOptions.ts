import { refusal } from '../../../core/messages/inputErrors';
import { type Checked, is } from '../../../core/shape';

const courseOptions = is.exact({
  category: is.text(0, 80),
  coverUrl: is.text(0, 2000),
  validityDays: is.text(0, 4),
  deliveryDueAt: is.text(0, 40),
  plannedLessonCount: is.text(0, 4),
});

/** What the overview of a new course holds beside title, introduction and price, as it was typed. */
export type CourseInitialOptions = Checked<typeof courseOptions>;

export const initialCourseOptions = (): CourseInitialOptions => ({
  category: '其他教育',
  coverUrl: '',
  validityDays: '',
  deliveryDueAt: '',
  plannedLessonCount: '1',
});

export const readCourseInitialOptions = (value: unknown): CourseInitialOptions =>
  courseOptions.require(value, refusal('本机课程草稿不完整，请保留原记录后重试'));
