import { isKeyOf } from '../../core/json';
import { NonpaymentInputError } from '../../core/messages/inputErrors';
import { STATUS_LABELS } from '../../core/messages/statusLabels';
import {
  type ChapterDraft,
  type CourseContentDraft,
  courseContentDraft,
  type LessonDraft,
} from './courseContentDraft';
import { courseDeadlineInput } from './courseDeadline';
import { courseMediaReference } from './courseMediaReference';
import { courseDraftPriceMinor } from './coursePrice';
import { courseEditVersion, lessonsOf, type ManagedCourse } from './managedCourse';
import {
  type ChapterPayload,
  type CourseContentPayload,
  type LessonPayload,
  MAX_CHAPTERS,
  MAX_LESSONS_IN_CHAPTER,
} from './payloadTypes';
import { requireOnlyAdditions } from './requireOnlyAdditions';
import { isTypedCount, MAX_PLANNED_LESSONS, MAX_VALIDITY_DAYS } from './typedCount';

/** Applies every rule of a save. The first that is broken gives the sentence, so their order matters. */
export function courseContentPayload(course: ManagedCourse, draft: CourseContentDraft): CourseContentPayload {
  const saved = courseContentDraft(course);
  const editVersion = courseEditVersion(course);
  const isPublished = course.status === 'published';
  if (isPublished && !editVersion)
    throw new NonpaymentInputError('暂时无法核对已发布课程，请重新加载后再编辑');
  const priceMinor = courseDraftPriceMinor(course, draft);
  if (priceMinor !== course.priceMinor && !editVersion) {
    throw new NonpaymentInputError('课程编辑版本尚未确认，不能改价；当前输入仍保留');
  }
  const deliveryDueAt = courseDeadlineInput(draft.deliveryDueAt.trim());
  const validityDays = draft.validityDays.trim()
    ? wholeNumber(draft.validityDays, 1, MAX_VALIDITY_DAYS)
    : null;
  const plannedLessonCount = wholeNumber(draft.plannedLessonCount, 1, MAX_PLANNED_LESSONS);
  if (draft.chapters.length > MAX_CHAPTERS) throw new NonpaymentInputError('最多50章');

  const payload: CourseContentPayload = {
    ...(editVersion && { expectedEditVersion: editVersion }),
    title: trimmed(draft.title, 2, 160),
    description: trimmed(draft.description, 1, 10_000),
    category: trimmed(draft.category, 1, 80),
    priceMinor,
    ...(draft.coverUrl && { coverUrl: courseMediaReference(draft.coverUrl, course.communityId) }),
    ...(validityDays && { validityDays }),
    ...(deliveryDueAt && { deliveryDueAt }),
    plannedLessonCount,
    status: 'draft',
    chapters: chapterPayloads(course, draft.chapters),
  };
  if (lessonsOf(payload).length > plannedLessonCount) {
    throw new NonpaymentInputError('当前课时数不能超过计划总课时数');
  }
  if (isPublished) requireOnlyAdditions({ course, saved, draft, payload });
  return payload;
}

/** Gives a saved chapter or lesson its id in a payload. One that the course lacks, or that repeats, is refused. */
export function idFieldsOf(course: ManagedCourse, sentence: string) {
  const used = new Set<string>();
  function among(saved: { id: string }[]) {
    const known = new Set(saved.map(({ id }) => id));
    return ({ id }: { id?: string }): { id?: string } => {
      if (!id) return {};
      if (!known.has(id) || used.has(id)) throw new NonpaymentInputError(sentence);
      used.add(id);
      return { id };
    };
  }
  return { ofChapter: among(course.chapters), ofLesson: among(lessonsOf(course)) };
}

function chapterPayloads(course: ManagedCourse, chapters: readonly ChapterDraft[]): ChapterPayload[] {
  const idFields = idFieldsOf(course, '章节或课时已变化，请重新加载');

  function lessonPayload(lesson: LessonDraft): LessonPayload {
    const { type, preview, downloadAllowed, contentUrl, articleBody } = lesson;
    if (
      !isKeyOf(STATUS_LABELS.lessonType, type) ||
      typeof preview !== 'boolean' ||
      typeof downloadAllowed !== 'boolean'
    ) {
      throw new NonpaymentInputError('课时类型或权限设置无效');
    }
    return {
      ...idFields.ofLesson(lesson),
      title: trimmed(lesson.title, 1, 160),
      type,
      ...(type !== 'video' && { durationSeconds: wholeNumber(lesson.durationSeconds, 0, 86_400) }),
      preview,
      downloadAllowed,
      ...(contentUrl && { contentUrl: courseMediaReference(contentUrl, course.communityId) }),
      ...(articleBody.trim() && { articleBody: trimmed(articleBody, 1, 100_000) }),
    };
  }

  return chapters.map(({ id, title, lessons }) => {
    if (lessons.length === 0 || lessons.length > MAX_LESSONS_IN_CHAPTER) {
      throw new NonpaymentInputError('每章须包含1至100节');
    }
    return {
      ...idFields.ofChapter({ id }),
      title: trimmed(title, 1, 160),
      lessons: lessons.map(lessonPayload),
    };
  });
}

function trimmed(typed: string, min: number, max: number): string {
  const text = typed.trim();
  if (text.length < min || text.length > max)
    throw new NonpaymentInputError('请检查课程、章节标题与内容长度');
  return text;
}

function wholeNumber(typed: string, min: number, max: number): number {
  if (!isTypedCount(typed, min, max)) {
    throw new NonpaymentInputError('请检查有效天数、计划课时数与时长，须填写范围内整数');
  }
  return Number(typed);
}
