/*
 * Builds the request for a new course from typed fields and chapters that have never been saved.
 * Its own checks run first and have their own messages; metadataPayload then checks the combined
 * fields again with no saved course to compare with. The result carries neither ids nor media
 * references.
 */
import { ensure } from '../../../../core/ensure';
import { MAX_PRICE_MINOR } from '../../../../courses/authoring/coursePrice';
import { lessonsOf } from '../../../../courses/authoring/managedCourse';
import { MAX_CHAPTERS } from '../../../../courses/authoring/payloadTypes';
import type { CourseDraftChapter } from './courseDraft';
import {
  type CourseMetadataFields,
  isCourseTitle,
  isTyped,
  metadataPayload,
  typedPrice,
} from './courseMetadata';
import { chapterFields, hasItsBody, hasTitleAndDuration, isWholeChapter } from './lessonFields';

export type CourseCreationPayload = ReturnType<typeof createArticleCourse>;

type NewCourseFields = Partial<CourseMetadataFields> &
  Pick<CourseMetadataFields, 'title' | 'description' | 'price'>;

/** The request that creates a course as a draft. Its media can be uploaded only once it exists. */
export function createArticleCourse(fields: NewCourseFields, chapters: CourseDraftChapter[]) {
  ensure(
    isCourseTitle(fields.title) && isTyped(fields.description.trim(), 10_000),
    '课程名称须为 2 至 160 字，介绍须为 1 至 10000 字',
  );
  const priceMinor = typedPrice(fields.price);
  ensure(priceMinor !== null, '请输入有效金额，最多两位小数');
  ensure(priceMinor <= MAX_PRICE_MINOR, '金额超出服务器允许范围');
  ensure(chapters.length <= MAX_CHAPTERS, '最多创建 50 个章节');
  for (const chapter of chapters) {
    // An id would mean a chapter that is already saved, which a creation request can't hold.
    ensure(!chapter.id && isWholeChapter(chapter), '新章节名称须为 1 至 160 字，每章需要 1 至 100 个课时');
    for (const lesson of chapter.lessons) {
      // Media lessons may be listed, but only without a file: the contentUrl has to be null, and
      // empty text is refused too.
      ensure(
        !lesson.id && lesson.contentUrl === null && !lesson.published,
        '新草稿只支持未发布课时，不接受既有媒体标识；请保存后上传媒体',
      );
      ensure(
        hasTitleAndDuration(lesson) && hasItsBody(lesson),
        '请完整填写图文课时标题与正文，并使用有效时长',
      );
    }
  }
  const count = lessonsOf({ chapters }).length;
  // A course without chapters has 0 lessons but gets a plan of 1, the least that metadataPayload
  // accepts.
  const plannedLessonCount = String(Math.max(1, count));
  // These are spread before the typed fields, so a value the caller gives wins over its default.
  const defaults = {
    category: '综合',
    validityDays: '',
    plannedLessonCount,
    deliveryDueAt: '',
    coverUrl: '',
  };
  return {
    ...metadataPayload({ ...defaults, ...fields }, null, count),
    status: 'draft' as const,
    chapters: chapters.map(chapterFields),
  };
}
