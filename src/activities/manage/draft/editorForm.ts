import type { ActivityDraft } from './activityDraft';
import { type ActivityEditSnapshot, isSameRevision } from './saving/activityEditSnapshot';
import type { ActivityEditView } from './saving/createAndroidActivityDraftClient';

export interface EditorForm {
  /** Null while the activity is being read. The input stays meanwhile. */
  view: ActivityEditView | null;
  /** What the edits started from. */
  base: ActivityEditSnapshot | null;
  draft: ActivityDraft | null;
  dirty: boolean;
}

export const EMPTY_FORM: EditorForm = { view: null, base: null, draft: null, dirty: false };

/** The form after a result of the client. Unless it's `forced`, a plain read never replaces unsaved edits. */
export function formAfter(form: EditorForm, view: ActivityEditView, forced: boolean): EditorForm {
  const { state, snapshot, draft } = view;
  if (state === 'conflict') return { view, base: form.base ?? snapshot, draft, dirty: true };
  if (forced || state !== 'ready' || !form.dirty || !form.base) {
    return { view, base: snapshot, draft, dirty: false };
  }
  return { ...form, view: isSameRevision(snapshot, form.base) ? view : { ...view, state: 'conflict' } };
}

export const takesEdits = ({ view }: EditorForm): boolean =>
  view !== null && view.snapshot.canSave && view.state !== 'pending' && view.state !== 'conflict';

/** Input that was sent stands in the journal, so closing doesn't lose it. */
export const wouldLoseEdits = ({ dirty, view }: EditorForm): boolean => dirty && view?.state !== 'pending';
