import type { AuthorPreviewRequest } from '../../preview/readCourseAuthorPreview';
import type { CourseEditDraftEntry } from '../drafts/courseEditDraftStorage';
import type { CourseContext } from '../readCourse';
import { hasInput, type WorkingCopy } from './workingCopy';

/** One stay of the editor in front of the author, with one session. */
export interface EditorStay {
  context: CourseContext;
  /** False in the background and under another scene. */
  active: boolean;
  isCurrent: () => boolean;
}

export interface MediaPreview {
  lessonId: string;
  expected: AuthorPreviewRequest;
}

export interface EditorState {
  /** It outlives failures and stays, so that typed input isn't lost. */
  copy: WorkingCopy | null;
  /** The stay in which a load passed all its checks. The copy shows in no other. */
  verifiedIn: EditorStay | null;
  phase: 'idle' | 'loading' | 'confirming' | 'saving';
  message: string;
  /** Nothing can be saved until the course is read again. */
  needsReload: boolean;
  /** The edit on the phone that must be settled first. */
  entry: CourseEditDraftEntry | null;
  /** Raised when the chapter fields are to start afresh. */
  generation: number;
  uploadBusy: boolean;
  /** The cover that the author took out of the form last. */
  removedCover: string | null;
  /** The media panel runs an operation. */
  granted: boolean;
  /** That operation may change the course. It stays set until the course has been read again. */
  reloadAfterGrant: boolean;
  preview: 'draft' | 'saved' | MediaPreview | null;
}

export const FIRST_STATE: EditorState = {
  copy: null,
  verifiedIn: null,
  phase: 'idle',
  message: '',
  needsReload: false,
  entry: null,
  generation: 0,
  uploadBusy: false,
  removedCover: null,
  granted: false,
  reloadAfterGrant: false,
  preview: null,
};

export type EditorView = ReturnType<typeof editorView>;

export function editorView(state: EditorState, stay: EditorStay | null) {
  const live = stay?.active && state.verifiedIn === stay ? state.copy : null;
  const busy = state.phase !== 'idle' || state.uploadBusy;
  const disabled = busy || state.granted;
  const locked = state.needsReload || state.entry !== null || state.reloadAfterGrant;
  return {
    ...state,
    live,
    busy,
    disabled,
    locked,
    hasInput: state.copy !== null && hasInput(state.copy),
    editable: live !== null && !disabled && !locked && state.preview !== 'draft',
  };
}
