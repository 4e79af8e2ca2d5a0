import { isDateTime } from '../../core/dateTime';
import { isUuidText } from '../../core/ids';
import { isSameJsonText } from '../../core/json';
import { type CourseContentDraft, courseContentDraft } from './courseContentDraft';
import { type ManagedCourse, onlySavedLesson } from './managedCourse';

interface BindingRequest {
  baseline: ManagedCourse | null;
  draft: CourseContentDraft | null;
  lessonId: string;
  dirty: boolean;
  pending: boolean;
  busy: boolean;
}

/** A video is bound only to a saved, unpublished video lesson, and only while the form holds the saved course. */
export function savedVideoBindingAllowed(request: BindingRequest): boolean {
  const { baseline, draft, lessonId, dirty, pending, busy } = request;
  if (!baseline || !draft || dirty || pending || busy) return false;
  if (!isDateTime(baseline.updatedAt) || !isUuidText(lessonId)) return false;
  try {
    if (!isSameJsonText(draft, courseContentDraft(baseline))) return false;
  } catch {
    return false;
  }
  const lesson = onlySavedLesson(baseline, lessonId);
  return lesson?.type === 'video' && !lesson.published;
}
