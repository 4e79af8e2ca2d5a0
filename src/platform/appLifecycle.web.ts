import { createListeners } from './listeners';
import type { AppLifecycle, AppState } from './ports';

let forced: AppState | null = null;
const forcedStates = createListeners<AppState>();
const pageState = (): AppState => (document.visibilityState === 'visible' ? 'active' : 'background');

export const appLifecycle: AppLifecycle = {
  state: () => forced ?? pageState(),
  onState(listener) {
    const report = () => {
      if (!forced) listener(pageState());
    };
    document.addEventListener('visibilitychange', report);
    const stop = forcedStates.add(listener);
    return () => {
      document.removeEventListener('visibilitychange', report);
      stop();
    };
  },
  onWindowFocus(listener) {
    const focus = () => listener(true);
    const blur = () => listener(false);
    window.addEventListener('focus', focus);
    window.addEventListener('blur', blur);
    return () => {
      window.removeEventListener('focus', focus);
      window.removeEventListener('blur', blur);
    };
  },
  // As on a phone, the home screen shows, with an icon that opens the app again.
  exit: () => window.location.replace('/sandbox/home'),
};

/** A state of the device panel's; null follows the page again. */
export function setAppState(state: AppState | null): void {
  forced = state;
  forcedStates.emit(appLifecycle.state() ?? 'active');
}
