import { AppState as PhoneState, BackHandler } from 'react-native';

import type { AppLifecycle, AppState } from './ports';

const known = (state: string): AppState | null =>
  state === 'active' || state === 'inactive' || state === 'background' ? state : null;

export const appLifecycle: AppLifecycle = {
  state: () => known(PhoneState.currentState),
  onState(listener) {
    const subscription = PhoneState.addEventListener('change', (next) => {
      const state = known(next);
      if (state) listener(state);
    });
    return () => subscription.remove();
  },
  onWindowFocus(listener) {
    const focus = PhoneState.addEventListener('focus', () => listener(true));
    const blur = PhoneState.addEventListener('blur', () => listener(false));
    return () => {
      focus.remove();
      blur.remove();
    };
  },
  exit: () => BackHandler.exitApp(),
};
