import { NonpaymentInputError } from '../../core/messages/inputErrors';
import type { CourseContentDraft } from './courseContentDraft';
import type { ManagedChapter, ManagedCourse, ManagedLesson } from './managedCourse';
import type { ChapterPayload, CourseContentPayload, LessonPayload } from './payloadTypes';

const LOCKED_FIELDS = [
  'title',
  'description',
  'category',
  'coverUrl',
  'validityDays',
  'deliveryDueAt',
] as const;

interface Edit {
  course: ManagedCourse;
  /** The course as a draft that nobody has touched. */
  saved: CourseContentDraft;
  draft: CourseContentDraft;
  payload: CourseContentPayload;
}

/** What learners of a published course already have stays as it is, and where it is. */
export function requireOnlyAdditions({ course, saved, draft, payload }: Edit): void {
  if (LOCKED_FIELDS.some((field) => draft[field].trim() !== saved[field].trim())) {
    throw new NonpaymentInputError('已发布课程保留原资料，只能追加未发布课时和增加计划课时数');
  }
  if (payload.plannedLessonCount < course.plannedLessonCount) {
    throw new NonpaymentInputError('已发布课程计划课时数不能减少');
  }
  if (!course.chapters.every((chapter, at) => keepsPublishedLessons(chapter, payload.chapters[at]))) {
    throw new NonpaymentInputError('已发布章节和课时不可修改、删除或移动，只能追加内容');
  }
}

function keepsPublishedLessons(saved: ManagedChapter, sent: ChapterPayload | undefined): boolean {
  const isInPlace = sent?.id === saved.id && sent.title === saved.title;
  return saved.lessons.every(
    (lesson, at) => !lesson.published || (isInPlace && isUnchanged(lesson, sent.lessons[at])),
  );
}

const isUnchanged = (saved: ManagedLesson, sent: LessonPayload | undefined): boolean =>
  sent?.id === saved.id &&
  sent.title === saved.title &&
  sent.type === saved.type &&
  (saved.type === 'video' || sent.durationSeconds === saved.durationSeconds) &&
  sent.preview === saved.preview &&
  sent.downloadAllowed === (saved.downloadAllowed ?? false) &&
  (sent.contentUrl ?? '') === (saved.contentUrl ?? '') &&
  (sent.articleBody ?? '') === (saved.articleBody ?? '');
