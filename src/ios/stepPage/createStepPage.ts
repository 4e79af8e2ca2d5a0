import { createViewState } from '../../core/createViewState';
import { createOperations, type SentenceFor } from '../../core/currentness/createOperations';

/** The state of a page that runs one operation at a time, and only during a stay in front of the member. */
export function createStepPage<State extends object>(initial: State, sentenceFor: SentenceFor) {
  const operations = createOperations(sentenceFor);
  const view = createViewState({ ...initial, ...operations.getSnapshot() });
  const change = (next: Partial<State>) => view.change({ ...view.getSnapshot(), ...next });
  operations.subscribe(() => view.change({ ...view.getSnapshot(), ...operations.getSnapshot() }));
  let holdsStay = () => false;
  const isShown = () => holdsStay();

  return {
    view: { getSnapshot: view.getSnapshot, subscribe: view.subscribe },
    state: view.getSnapshot,
    change,
    isShown,
    ...operations.under(isShown),
    /** Begins a stay and answers what ends it: the operation is aborted, and the page returns to `forgotten`. */
    stay(isCurrent: () => boolean, forgotten: Partial<State>) {
      holdsStay = isCurrent;
      return () => {
        holdsStay = () => false;
        operations.interrupt();
        change(forgotten);
      };
    },
  };
}
