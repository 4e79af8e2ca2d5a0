import { lessonsOf } from '../../../../courses/authoring/managedCourse';
import type { CourseDraftChapter } from './courseDraft';
import type { CourseMetadataFields } from './courseMetadata';

/** What an author types, for a new course or a saved one. */
export interface CourseForm {
  metadata: CourseMetadataFields;
  chapters: CourseDraftChapter[];
}

/** More lessons raise the planned count. Fewer never lower it. */
export function withChapters({ metadata }: CourseForm, chapters: CourseDraftChapter[]): CourseForm {
  const planned = Math.max(Number(metadata.plannedLessonCount) || 0, lessonsOf({ chapters }).length);
  return { metadata: { ...metadata, plannedLessonCount: String(planned) }, chapters };
}
