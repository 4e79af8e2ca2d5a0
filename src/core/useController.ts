import { useEffect, useSyncExternalStore } from 'react';

import { type Scope, useScoped } from './currentness/useScoped';

/** What `createViewState` lets a screen see. */
export interface ViewState<State> {
  getSnapshot: () => State;
  subscribe: (listener: () => void) => () => void;
}

export interface Controller<State> extends ViewState<State> {
  /** Begins its work and answers what ends it. It may be opened again afterwards. */
  open: () => () => void;
}

/** Draws the component again whenever the state changes. */
export function useViewState<State>({ subscribe, getSnapshot }: ViewState<State>): State {
  return useSyncExternalStore(subscribe, getSnapshot);
}

/**
 * Makes a controller, follows it and keeps it open while the screen is there and `active`. Another scope gets a new
 * one.
 */
export function useController<State, Actions>(
  make: () => Controller<State> & Actions,
  scope: Scope = [],
  active = true,
): [State, Actions] {
  const controller = useScoped(scope, make);
  const state = useViewState(controller);
  useEffect(() => (active ? controller.open() : undefined), [controller, active]);
  return [state, controller];
}
