import { appLifecycle } from '../../platform/appLifecycle';
import { isInForeground } from '../../platform/foreground';
import { createViewState } from '../createViewState';
import { createOperations, type OperationState, type SentenceFor } from './createOperations';
import { isPicking } from './whilePicking';

export interface PageWorkOptions {
  /** The sentence for a failed operation. */
  sentenceFor: SentenceFor;
  /** The page has come before the member: it was opened, or the app is back. Read here what it shows. */
  begin: () => void;
  /**
   * The app has left, or the page was closed. Forget here what must not stay. The message goes too, unless a
   * sentence is answered: the old one, or one about the interruption.
   */
  end?: (interrupted: OperationState) => string | void;
  /**
   * What runs when the app leaves goes on instead of being aborted. Its outcome is never shown: `begin` waits for
   * its end, and finds out.
   */
  finishesAway?: boolean;
}

/**
 * What `useOperation` is to a screen, for a controller without React: its state, with one operation at a time that
 * belongs to one stay of the page in front of the member. The view's `open` begins the first stay.
 */
export function createPageWork<State extends object>(initial: State, options: PageWorkOptions) {
  const { sentenceFor, begin, end, finishesAway = false } = options;
  const operations = createOperations(sentenceFor);
  const view = createViewState({ ...initial, ...operations.getSnapshot() });
  let isHere = false;
  let owesBegin = false;

  // The trip to a picker belongs to the stay, so what comes in meanwhile is there when the member is back.
  const isShown = () => isHere && (isInForeground() || isPicking());
  const change = (next: Partial<State>) => view.change({ ...view.getSnapshot(), ...next });

  function enter(): void {
    isHere = true;
    owesBegin = operations.getSnapshot().busy;
    if (!owesBegin) begin();
  }

  function leave(): void {
    if (!isHere) return;
    isHere = owesBegin = false;
    operations.interrupt(end, { aborts: !finishesAway });
  }

  operations.subscribe(() => {
    const state = operations.getSnapshot();
    view.change({ ...view.getSnapshot(), ...state });
    if (!owesBegin || state.busy) return;
    owesBegin = false;
    begin();
  });

  return {
    view: {
      getSnapshot: view.getSnapshot,
      subscribe: view.subscribe,
      open(): () => void {
        if (isInForeground()) enter();
        const unfollow = appLifecycle.onState(() => {
          if (isHere && (isPicking() || isInForeground())) return;
          leave();
          if (isInForeground()) enter();
        });
        return () => {
          unfollow();
          leave();
        };
      },
    },
    state: view.getSnapshot,
    change,
    isShown,
    ...operations.under(isShown),
  };
}
