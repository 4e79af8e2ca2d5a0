import type { LessonDraft } from '../authoring/courseContentDraft';
import { type ManagedCourse, onlySavedLesson } from '../authoring/managedCourse';

/** Whether the form holds a lesson as it was saved, so that the saved one shows what the author expects. */
export function matchesSavedAuthorLesson(baseline: ManagedCourse, lesson: LessonDraft): boolean {
  const saved = lesson.id ? onlySavedLesson(baseline, lesson.id) : null;
  return (
    saved !== null &&
    saved.title === lesson.title &&
    saved.type === lesson.type &&
    (saved.type === 'video' || String(saved.durationSeconds) === lesson.durationSeconds) &&
    saved.preview === lesson.preview &&
    (saved.downloadAllowed ?? false) === lesson.downloadAllowed &&
    (saved.contentUrl ?? '') === lesson.contentUrl &&
    (saved.articleBody ?? '') === lesson.articleBody
  );
}
