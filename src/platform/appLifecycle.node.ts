import { createListeners } from './listeners';
import type { AppLifecycle, AppState } from './ports';

let current: AppState | null = 'active';
let exits = 0;
const states = createListeners<AppState>();
const focus = createListeners<boolean>();

export const appLifecycle: AppLifecycle = {
  state: () => current,
  onState: states.add,
  onWindowFocus: focus.add,
  exit: () => void (exits += 1),
};

/** Null is a phone that hasn't reported a state yet; nobody is told of that. */
export function setAppState(state: AppState | null): void {
  current = state;
  if (state) states.emit(state);
}

export const setWindowFocus = (focused: boolean) => focus.emit(focused);

/** How often the app asked the phone to close it. */
export const exitCount = () => exits;
