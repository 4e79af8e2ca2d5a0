import { createListeners } from './listeners';
import { onNewPhone } from './newPhone.node';
import type { AppLifecycle, AppState } from './ports';

let current: AppState | null = 'active';
const states = createListeners<AppState>();
const focus = createListeners<boolean>();

export const appLifecycle: AppLifecycle = {
  state: () => current,
  onState: states.add,
  onWindowFocus: focus.add,
  exit() {},
};

/** Null is a phone that hasn't reported a state yet; nobody is told of that. */
export function setAppState(state: AppState | null): void {
  current = state;
  if (state) states.emit(state);
}

export const setWindowFocus = (focused: boolean) => focus.emit(focused);

onNewPhone(() => (current = 'active'));
