import { createViewState } from '../../../../core/createViewState';
import { createLatestRequest } from '../../../../core/currentness/createLatestRequest';
import type { RunningOperation } from '../../../../core/currentness/createOperations';
import { courseEditDraftStorage } from '../drafts/courseEditDraftStorage';
import type { CourseContext } from '../readCourse';
import { type EditorState, type EditorStay, editorView, FIRST_STATE } from './editorState';

export type CourseIdentity = Omit<CourseContext, 'token'>;
export type EditorCore = ReturnType<typeof createEditorCore>;
export type EditorRun = RunningOperation & { stay: EditorStay };

/** What the editor's operations share: its state, its stay, one running operation and one open question. */
export function createEditorCore({ accountId, communityId, courseId }: CourseIdentity) {
  const state = createViewState<EditorState>(FIRST_STATE);
  const adoption = createLatestRequest();
  let stay: EditorStay | null = null;
  let running: AbortController | null = null;
  let question: object | null = null;

  const here = () => (stay?.isCurrent() ? stay : null);

  return {
    ...state,
    storage: courseEditDraftStorage(accountId, communityId, courseId),
    /** The reading of the course that follows an upload. */
    adoption,
    here,
    view: () => editorView(state.getSnapshot(), here()),
    isRunning: () => running !== null,
    isAsking: () => question !== null,

    /** Stops all that belongs to the stay before. */
    moveTo(next: EditorStay | null): void {
      stay = next;
      adoption.abort();
      running?.abort();
      running = question = null;
    },

    /** Takes the place of whatever runs. */
    async run(phase: EditorState['phase'], operation: (run: EditorRun) => Promise<void>): Promise<void> {
      const own = here();
      if (!own) return;
      running?.abort();
      const handle = (running = new AbortController());
      const { signal } = handle;
      state.change({ phase });
      try {
        await operation({ stay: own, signal, isCurrent: () => !signal.aborted && own.isCurrent() });
      } finally {
        if (running === handle) {
          running = null;
          state.change({ phase: 'idle' });
        }
      }
    },

    /** Null when the answer no longer counts. */
    async ask(dialog: () => Promise<boolean>): Promise<boolean | null> {
      const own = (question = {});
      const answer = await dialog();
      if (question !== own) return null;
      question = null;
      return here() && answer;
    },
    dropQuestion(): void {
      question = null;
    },
  };
}
