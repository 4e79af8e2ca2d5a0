import { createContext, type ReactNode, useContext } from 'react';

import type { Navigate, Route } from '../../../navigation/routes';
import type { Moves } from './createMoves';

/** What the navigator's host draws. */
export interface IOSSceneHost {
  renderRoot: (route: Route, navigate: Navigate) => ReactNode;
  renderScene: (route: Route, navigate: Navigate) => ReactNode;
  /** Stands above a tab's own screen, in place of the title bar. */
  header: ReactNode;
}

export const HostContext = createContext<(IOSSceneHost & { moves: Moves }) | null>(null);

export function useHost() {
  const host = useContext(HostContext);
  if (!host) throw new Error('A scene stands outside the navigator.');
  return host;
}
