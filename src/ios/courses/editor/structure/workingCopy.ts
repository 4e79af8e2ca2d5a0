import { isSameJson } from '../../../../core/journal/fingerprints';
import { lessonsOf, type ManagedCourse } from '../../../../courses/authoring/managedCourse';
import { type CourseEditBase, courseEditBase } from '../drafts/courseEditBase';
import type { CourseEditableDraft } from '../drafts/validateCourseEditable';
import { courseDraft } from '../model/courseDraft';
import type { CourseForm } from '../model/courseForm';
import { courseMetadata } from '../model/courseMetadata';

/** The author's form, with the course as it was last read. */
export interface WorkingCopy extends CourseForm {
  course: ManagedCourse;
  base: CourseEditBase;
  untouched: CourseForm;
}

export function workingCopyOf(course: ManagedCourse): WorkingCopy {
  const untouched = { chapters: courseDraft(course), metadata: courseMetadata(course) };
  return { ...untouched, course, base: courseEditBase(course), untouched };
}

export const withForm = (copy: WorkingCopy, { metadata, chapters }: CourseForm): WorkingCopy => ({
  ...copy,
  metadata,
  chapters,
});

/** This runs at every keystroke, so it skips the chapters that nobody has touched. */
export const hasInput = ({ metadata, chapters, untouched }: WorkingCopy): boolean =>
  !isSameJson(metadata, untouched.metadata) ||
  chapters.length !== untouched.chapters.length ||
  chapters.some((one, at) => one !== untouched.chapters[at] && !isSameJson(one, untouched.chapters[at]));

export const isMediaMissing = (form: CourseForm): boolean =>
  lessonsOf(form).some(({ type, contentUrl }) => type !== 'article' && !contentUrl);

export const unpublishedCount = (form: CourseForm): number =>
  lessonsOf(form).filter(({ published }) => !published).length;

export const editableOf = ({
  base,
  metadata,
  chapters,
}: CourseForm & { base: CourseEditBase }): CourseEditableDraft => ({
  editor: 'full-course',
  targetId: base.id,
  base,
  metadata,
  chapters,
});
