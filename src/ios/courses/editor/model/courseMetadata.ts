/*
 * Turns a course's basic data into the text of a form, and that text back into checked request
 * fields. metadataPayload runs its checks in sequence and throws at the first one that fails, and
 * only then trims and converts. For a published course it compares the typed text with what
 * courseMetadata gives for the saved one, so a change to how a field is shown also changes what
 * counts as edited.
 */
import { ensure } from '../../../../core/ensure';
import { isSafeInteger } from '../../../../core/json';
import { typedYuan, yuanToFen } from '../../../../core/money';
import { MAX_PRICE_MINOR } from '../../../../courses/authoring/coursePrice';
import {
  isTypedCount,
  MAX_PLANNED_LESSONS,
  MAX_VALIDITY_DAYS,
} from '../../../../courses/authoring/typedCount';
import type { EditedCourse } from './courseDraft';

/** A course's basic data as it's typed. An empty text means that there is none. */
export type CourseMetadataFields = ReturnType<typeof courseMetadata>;
export type CourseMetadataPayload = ReturnType<typeof metadataPayload>;

export const courseMetadata = (course: EditedCourse) => ({
  title: course.title,
  description: course.description,
  category: course.category,
  price: typedYuan(course.priceMinor),
  validityDays: String(course.validityDays ?? ''),
  plannedLessonCount: String(course.plannedLessonCount),
  deliveryDueAt: course.deliveryDueAt ?? '',
  coverUrl: course.coverUrl ?? '',
});

/**
 * An amount just over the limit, such as 1000000.01, still parses, so it is refused for its size
 * and not as badly typed.
 */
export const typedPrice = (price: string) => yuanToFen(price, { digits: 7 });

/** Not blank, and no longer than `max` as typed. */
export const isTyped = (text: string | null, max: number): boolean =>
  text !== null && text.trim() !== '' && text.length <= max;

/**
 * Outer spaces don't count: ' 诗 ' has a length of 1 and is refused.
 */
export const isCourseTitle = (title: string) => isSafeInteger(title.trim().length, 2, 160);

/** The checked fields for a request. `saved` is null for a course that doesn't exist yet. */
export function metadataPayload(
  fields: CourseMetadataFields,
  saved: EditedCourse | null,
  lessonCount: number,
) {
  const { title, description, category, validityDays, plannedLessonCount, deliveryDueAt, coverUrl } = fields;
  const published = saved?.status === 'published' ? saved : null;
  if (published) {
    const typed: Record<string, string> = fields;
    // The typed plannedLessonCount replaces the saved one here and so equals itself. That leaves
    // it as the one field of a published course that may change; its lower bound is checked
    // further down.
    const locked = Object.entries({ ...courseMetadata(published), plannedLessonCount });
    ensure(
      locked.every(([name, text]) => typed[name] === text),
      '已发布课程的基本信息和价格不可修改',
    );
  }
  ensure(
    isCourseTitle(title) && isTyped(description, 10_000) && isTyped(category, 80),
    '请填写课程名称、介绍及分类，长度须在允许范围内',
  );
  const priceMinor = typedPrice(fields.price);
  ensure(priceMinor !== null, '请输入有效价格，最多两位小数');
  ensure(priceMinor <= MAX_PRICE_MINOR, '价格超过允许范围');
  ensure(
    !validityDays || isTypedCount(validityDays, 1, MAX_VALIDITY_DAYS),
    '有效期须为 1 至 3650 天，留空表示不设期限',
  );
  // With 3 lessons and a published plan of 4 the least allowed is 4; for a draft with the same
  // lessons it is 3. An empty course still needs 1.
  ensure(
    isTypedCount(
      plannedLessonCount,
      Math.max(1, lessonCount, published?.plannedLessonCount ?? 0),
      MAX_PLANNED_LESSONS,
    ),
    '计划课时须覆盖实际课时，已发布课程不可减少计划数',
  );
  if (deliveryDueAt) {
    // A bare date such as 2026-12-01 stops here. 2026-12-01T18:00 passes and is stopped by the
    // zone check below, since without a zone it would mean a different moment on each device.
    ensure(
      /^\d{4}-\d\d-\d\dT\d\d:\d\d/.test(deliveryDueAt) && !Number.isNaN(Date.parse(deliveryDueAt)),
      '交付时间须为含时区的 ISO 日期，例如 2026-12-01T18:00:00+08:00',
    );
    ensure(/(Z|[+-]\d\d:\d\d)$/.test(deliveryDueAt), '交付时间必须包含时区');
  }
  ensure(
    !coverUrl ||
      /^(oss:\/\/communities\/[^/]+\/courses\/cover\/|https:\/\/\S+$)/.test(coverUrl) ||
      coverUrl === saved?.coverUrl,
    '请通过封面上传选择图片，不接受任意外部链接',
  );
  // Empty optional fields are left out, not sent as empty text. A validity typed as 007 goes out
  // as the number 7.
  return {
    title: title.trim(),
    description: description.trim(),
    category: category.trim(),
    priceMinor,
    ...(validityDays ? { validityDays: Number(validityDays) } : null),
    ...(deliveryDueAt ? { deliveryDueAt } : null),
    ...(coverUrl ? { coverUrl } : null),
    plannedLessonCount: Number(plannedLessonCount),
  };
}
