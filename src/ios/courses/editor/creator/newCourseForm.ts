/*
 * Defines the form of a new course and converts it from the quick form or a stored record, and
 * into a device draft. `BLANK_FORM` is also the yardstick by which `hasNewInput` tells real input
 * from an untouched form, so changing a default changes which stored records count as blank.
 */
import { isSameJson } from '../../../../core/journal/fingerprints';
import type { CourseCoverFile } from '../drafts/courseCoverDraft';
import type { CourseEditableDraft } from '../drafts/validateCourseEditable';
import { newArticle } from '../model/courseDraft';
import type { CourseForm } from '../model/courseForm';

export interface NewCourseForm extends CourseForm {
  coverFile: CourseCoverFile | null;
}

/** What the quick form hands over. */
export interface InitialCourse {
  title: string;
  description: string;
  price: string;
  lessonTitle: string;
  articleBody: string;
}

export const BLANK_FORM: NewCourseForm = {
  metadata: {
    title: '',
    description: '',
    category: '综合',
    price: '0',
    validityDays: '',
    plannedLessonCount: '1',
    deliveryDueAt: '',
    coverUrl: '',
  },
  chapters: [],
  coverFile: null,
};

/**
 * The keys are constants, so two calls with the same arguments can be compared as JSON. An empty
 * title falls back to the one `newArticle` gives.
 */
function firstChapter(title = '', articleBody = '') {
  const lesson = newArticle('initial-lesson');
  return {
    key: 'initial-chapter',
    title: '第一章',
    lessons: [{ ...lesson, title: title || lesson.title, articleBody }],
  };
}

export const initialForm = ({
  title,
  description,
  price,
  lessonTitle,
  articleBody,
}: InitialCourse): NewCourseForm => ({
  ...BLANK_FORM,
  metadata: { ...BLANK_FORM.metadata, title, description, price },
  chapters: lessonTitle || articleBody ? [firstChapter(lessonTitle, articleBody)] : [],
});

/** The form that a stored record or draft holds. */
export const formIn = ({
  metadata,
  chapters,
  coverFile = null,
}: CourseForm & Partial<NewCourseForm>): NewCourseForm => ({
  metadata,
  chapters,
  coverFile,
});

/**
 * A single untouched first chapter counts as no input, just like an empty list. A chosen cover or
 * one changed metadata field is enough to count.
 */
export const hasNewInput = ({ metadata, chapters, coverFile }: NewCourseForm): boolean =>
  coverFile !== null ||
  !isSameJson(metadata, BLANK_FORM.metadata) ||
  (chapters.length > 0 && !isSameJson(chapters, [firstChapter()]));

export const newCourseEditable = (form: NewCourseForm): CourseEditableDraft => ({
  editor: 'full-course',
  targetId: null,
  base: null,
  ...form,
});
