import type { PropsWithChildren } from 'react';

import { AndroidNavigationContext } from '../navigationContext';
import type { AndroidNavigationState, PendingChangeRegistration } from '../navigationState';
import type { AppScreen } from '../routes';

/** Stands in for the shell around a screen, and tells whether leaving that route would ask first. */
export function watchUnsavedEdits() {
  const registered = new Set<PendingChangeRegistration>();
  const navigation: Partial<AndroidNavigationState> = {
    register(edits) {
      registered.add(edits);
      return () => void registered.delete(edits);
    },
    registerLocalBack: () => () => {},
  };
  return {
    /** For `render`. */
    wrapper: ({ children }: PropsWithChildren) => (
      <AndroidNavigationContext value={navigation as AndroidNavigationState}>
        {children}
      </AndroidNavigationContext>
    ),
    asksOn: (route: AppScreen) => [...registered].some(({ screen, dirty }) => screen === route && dirty()),
  };
}
