import { isOneOf } from '../../core/json';
import { NonpaymentInputError } from '../../core/messages/inputErrors';
import type { STATUS_LABELS } from '../../core/messages/statusLabels';

export type CourseStatus = keyof typeof STATUS_LABELS.course;
export type LessonType = keyof typeof STATUS_LABELS.lessonType;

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

/** A course may have no edit version. One that is malformed, null included, makes it unfit for editing. */
export function courseEditVersion({ editVersion }: Pick<ManagedCourse, 'editVersion'>): string | undefined {
  if (editVersion === undefined) return undefined;
  if (typeof editVersion === 'string' && /^[0-9a-f]{64}$/.test(editVersion)) return editVersion;
  throw new NonpaymentInputError('课程信息已变化，请重新加载');
}

/** The lesson with this id, if the course has exactly one. */
export function onlySavedLesson(course: ManagedCourse, lessonId: string | undefined): ManagedLesson | null {
  const [lesson, twin] = course.chapters
    .flatMap(({ lessons }) => lessons)
    .filter(({ id }) => id === lessonId);
  return lesson && !twin ? lesson : null;
}
