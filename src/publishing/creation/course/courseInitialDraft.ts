import { NonpaymentInputError } from '../../../core/messages/inputErrors';
import { yuanToFen } from '../../../core/money';
import { courseMediaReference } from '../../../courses/authoring/courseMediaReference';
import { MAX_PRICE_MINOR } from '../../../courses/authoring/coursePrice';
import { courseTerms } from '../../../courses/authoring/courseTerms';
import { type CourseInitialOptions, readCourseInitialOptions } from './courseInitialOptions';

export function courseInitialMetadata(given: CourseInitialOptions, communityId: string) {
  const options = readCourseInitialOptions(given);
  const category = options.category.trim();
  if (!category) throw new NonpaymentInputError('请填写课程分类');
  const coverUrl = courseMediaReference(options.coverUrl.trim(), communityId);

  return {
    category,
    ...(coverUrl !== '' && { coverUrl }),
    ...courseTerms(options, '请检查课程有效天数和计划课时数，须填写范围内整数'),
  };
}

/** The fen of a price typed in yuan. */
export function courseInitialPrice(text: string): number {
  const minor = yuanToFen(text.trim(), { digits: 7 });
  if (minor === null) throw new NonpaymentInputError('课程价格须为非负金额，最多两位小数');
  if (minor > MAX_PRICE_MINOR) throw new NonpaymentInputError('课程价格超出允许范围');
  return minor;
}

export interface CourseOverview {
  title: string;
  description: string;
  price: string;
  communityId: string;
  options: CourseInitialOptions;
}

/** The body that creates a course as a draft. Its chapters are written afterwards. */
export function courseInitialDraft(overview: CourseOverview) {
  const title = overview.title.trim();
  const description = overview.description.trim();
  if (title.length < 2 || title.length > 160 || !description || description.length > 10_000) {
    throw new NonpaymentInputError('请填写2至160字课程主题及不超过10000字的课程介绍');
  }
  return {
    title,
    description,
    priceMinor: courseInitialPrice(overview.price),
    ...courseInitialMetadata(overview.options, overview.communityId),
    status: 'draft',
    chapters: [],
  };
}
