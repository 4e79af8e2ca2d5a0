import { appLifecycle } from './appLifecycle';
import { createBackListeners } from './backListeners';
import type { BackButton } from './ports';

const listeners = createBackListeners();
let installed = false;

// The browser's own back leads from a spare entry in its history to the page itself, which lays out a new one.
const addSpareEntry = () => history.pushState('spare', '');

function install(): void {
  if (installed) return;
  installed = true;
  if (history.state !== 'spare') addSpareEntry();
  window.addEventListener('popstate', () => {
    if (pressBack()) addSpareEntry();
  });
  // An open modal takes the key for itself. At the end of the way back it does nothing: a slip shouldn't close the page.
  window.addEventListener('keydown', (event) => {
    if (event.key === 'Escape') listeners.press();
  });
}

export const backButton: BackButton = {
  onPress(listener) {
    install();
    return listeners.onPress(listener);
  },
};

/** Unhandled, it closes the app, as on a phone. */
export function pressBack(): boolean {
  const handled = listeners.press();
  if (!handled) appLifecycle.exit();
  return handled;
}
