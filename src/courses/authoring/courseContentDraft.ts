import { nativeEntityId } from '../../core/ids';
import { NonpaymentInputError } from '../../core/messages/inputErrors';
import { STATUS_LABELS } from '../../core/messages/statusLabels';
import { coursePriceDisplay } from './coursePrice';
import {
  isEditableCourseStatus,
  type LessonType,
  type ManagedCourse,
  type ManagedLesson,
} from './managedCourse';

/** A course as its form holds it. Nothing is trimmed or checked before a payload is built. */
export interface CourseContentDraft {
  title: string;
  description: string;
  category: string;
  /** In yuan. Without it, the course's own price stands. */
  price?: string;
  coverUrl: string;
  validityDays: string;
  deliveryDueAt: string;
  plannedLessonCount: string;
  chapters: ChapterDraft[];
}

/** A chapter or a lesson has no id until it has been saved. */
export interface ChapterDraft {
  id?: string;
  title: string;
  lessons: LessonDraft[];
}

export interface LessonDraft {
  id?: string;
  title: string;
  type: LessonType;
  durationSeconds: string;
  preview: boolean;
  downloadAllowed: boolean;
  contentUrl: string;
  articleBody: string;
}

export function courseContentDraft(course: ManagedCourse): CourseContentDraft {
  if (!isEditableCourseStatus(course.status)) {
    throw new NonpaymentInputError('当前课程状态不允许编辑，请先查看课程状态');
  }
  return {
    title: course.title,
    description: course.description,
    category: course.category,
    price: coursePriceDisplay(course.priceMinor),
    coverUrl: course.coverUrl ?? '',
    validityDays: String(course.validityDays ?? ''),
    deliveryDueAt: course.deliveryDueAt ?? '',
    plannedLessonCount: String(course.plannedLessonCount),
    chapters: course.chapters.map(({ id, title, lessons }) => ({
      id: nativeEntityId(id),
      title,
      lessons: lessons.map(lessonDraft),
    })),
  };
}

const lessonDraft = (lesson: ManagedLesson): LessonDraft => ({
  id: nativeEntityId(lesson.id),
  title: lesson.title,
  type: lesson.type,
  durationSeconds: String(lesson.durationSeconds),
  preview: lesson.preview,
  downloadAllowed: lesson.downloadAllowed ?? false,
  contentUrl: lesson.contentUrl ?? '',
  articleBody: lesson.articleBody ?? '',
});

export const newLessonDraft = (type: LessonType = 'article'): LessonDraft => ({
  title: `新${STATUS_LABELS.lessonType[type]}课时`,
  type,
  durationSeconds: type === 'video' ? '' : '0',
  preview: false,
  downloadAllowed: false,
  contentUrl: '',
  articleBody: '',
});

export const newChapterDraft = (): ChapterDraft => ({ title: '新章节', lessons: [newLessonDraft()] });
