/*
 * Holds a pretend keyboard in one variable, which tests set and the app reads or listens to.
 */
import { createListeners } from './listeners';
import { onNewPhone } from './newPhone.node';
import type { Keyboard } from './ports';

let top: number | null = null;
const changes = createListeners<number | null>();

export const keyboard: Keyboard = {
  topEdge: () => top,
  onChange: changes.add,
  dismiss: () => setKeyboard(null),
};

/** Null hides it. */
export function setKeyboard(topEdge: number | null): void {
  top = topEdge;
  changes.emit(topEdge);
}

// Sets the variable without an event.
onNewPhone(() => (top = null));
