import { appLifecycle } from './appLifecycle';
import { createBackListeners } from './backListeners';
import type { BackButton } from './ports';

const listeners = createBackListeners();
let installed = false;

// The browser's own back leads from a spare entry of its history to the page itself, which then lays out a new one.
const addSpareEntry = () => history.pushState('spare', '');

function install(): void {
  if (installed) return;
  installed = true;
  if (history.state !== 'spare') addSpareEntry();
  window.addEventListener('popstate', () => {
    if (pressBack()) addSpareEntry();
  });
  // At the end of the way back the key does nothing: a slip shouldn't close the page.
  window.addEventListener('keyup', (event) => {
    if (event.isTrusted && event.key === 'Escape') listeners.press();
  });
}

/** An open modal closes at Escape and keeps the event from the window. */
function modalTookIt(): boolean {
  let passed = false;
  const pass = () => (passed = true);
  window.addEventListener('keyup', pass);
  document.dispatchEvent(new KeyboardEvent('keyup', { key: 'Escape', bubbles: true }));
  window.removeEventListener('keyup', pass);
  return !passed;
}

export const backButton: BackButton = {
  onPress(listener) {
    install();
    return listeners.onPress(listener);
  },
};

/** Unhandled, it closes the app, as on a phone. */
export function pressBack(): boolean {
  const handled = modalTookIt() || listeners.press();
  if (!handled) appLifecycle.exit();
  return handled;
}
