import { createListeners } from '../platform/listeners';

/** The state behind a screen. The logic changes it, and React follows it with `useSyncExternalStore`. */
export function createViewState<State extends object>(initial: State) {
  const changes = createListeners<void>();
  let state = initial;
  return {
    getSnapshot: () => state,
    subscribe: changes.add,
    change(next: Partial<State>): void {
      state = { ...state, ...next };
      changes.emit();
    },
  };
}
