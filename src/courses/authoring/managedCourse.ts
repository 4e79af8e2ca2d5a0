import { isOneOf } from '../../core/json';
import { NonpaymentInputError } from '../../core/messages/inputErrors';
import type { STATUS_LABELS } from '../../core/messages/statusLabels';

export type CourseStatus = keyof typeof STATUS_LABELS.course;
export type LessonType = keyof typeof STATUS_LABELS.lessonType;

export const LESSON_TYPES: readonly LessonType[] = ['article', 'video', 'audio', 'file'];

/** A course as its author gets it. The order of its lists is the course's order, whatever `sortOrder` says. */
export interface ManagedCourse {
  id: string;
  communityId: string;
  status: CourseStatus;
  saleStatus: 'on_sale' | 'off_sale';
  /** It's compared as text, to tell whether the course has changed. */
  updatedAt: string;
  /** Take it through `courseEditVersion`. */
  editVersion?: unknown;
  title: string;
  description: string;
  category: string;
  priceMinor: number;
  coverUrl?: string | null;
  /** Without it, learners keep the course for good. */
  validityDays?: number | null;
  deliveryDueAt?: string | null;
  plannedLessonCount: number;
  lessonCount: number;
  chapters: ManagedChapter[];
}

export interface ManagedChapter {
  id: string;
  title: string;
  sortOrder: number;
  lessons: ManagedLesson[];
}

export interface ManagedLesson {
  id: string;
  chapterId: string;
  title: string;
  type: LessonType;
  /** That of a video is the server's to find out. */
  durationSeconds: number;
  preview: boolean;
  published: boolean;
  sortOrder: number;
  downloadAllowed?: boolean;
  contentUrl?: string | null;
  articleBody?: string | null;
}

export const isEditableCourseStatus = (status: unknown): boolean =>
  isOneOf(['draft', 'rejected', 'published'], status);

export const isUnpublishedDraft = ({ status }: ManagedCourse): boolean =>
  isOneOf(['draft', 'rejected'], status);

export const EDIT_VERSION = /^[0-9a-f]{64}$/;

/** A course may have no edit version. One that is malformed, null included, makes it unfit for editing. */
export function courseEditVersion(
  { editVersion }: Pick<ManagedCourse, 'editVersion'>,
  refusal = () => new NonpaymentInputError('课程信息已变化，请重新加载'),
): string | undefined {
  if (editVersion === undefined) return undefined;
  if (typeof editVersion === 'string' && EDIT_VERSION.test(editVersion)) return editVersion;
  throw refusal();
}

/** All lessons of a course, a draft or a payload, in their order. */
export const lessonsOf = <Lesson>({ chapters }: { chapters: readonly { lessons: Lesson[] }[] }): Lesson[] =>
  chapters.flatMap(({ lessons }) => lessons);

/** The ids of the lessons that learners have, and of the chapters that hold them. */
export function publishedIds({ status, chapters }: ManagedCourse): ReadonlySet<string | undefined> {
  if (status !== 'published') return new Set();
  return new Set(
    chapters.flatMap(({ id, lessons }) => {
      const lessonIds = lessons.filter(({ published }) => published).map((lesson) => lesson.id);
      return lessonIds.length > 0 ? [id, ...lessonIds] : [];
    }),
  );
}

/** The lesson with this id, if the course has exactly one. */
export function onlySavedLesson<Lesson extends { id: string }>(
  course: { chapters: readonly { lessons: Lesson[] }[] },
  lessonId: string | undefined,
): Lesson | null {
  const [lesson, twin] = lessonsOf(course).filter(({ id }) => id === lessonId);
  return lesson && !twin ? lesson : null;
}
