import type { LessonDraft } from '../authoring/courseContentDraft';
import { type ManagedCourse, onlySavedLesson } from '../authoring/managedCourse';

/** A preview always shows the saved lesson, so it's offered only while the form holds that one. */
export function matchesSavedAuthorLesson(baseline: ManagedCourse, draft: LessonDraft): boolean {
  const saved = draft.id ? onlySavedLesson(baseline, draft.id) : null;
  return (
    saved !== null &&
    saved.title === draft.title &&
    saved.type === draft.type &&
    (saved.type === 'video' || String(saved.durationSeconds) === draft.durationSeconds) &&
    saved.preview === draft.preview &&
    (saved.downloadAllowed ?? false) === draft.downloadAllowed &&
    (saved.contentUrl ?? '') === draft.contentUrl &&
    (saved.articleBody ?? '') === draft.articleBody
  );
}
