import { assertCurrentRuntimeConfig } from '../core/release/runtimeConfig';
import { loadAndroidAppearance } from '../ui/appearance/useAndroidAppearance';
import { createShell, type ShellOperations } from './createShell';
import type { Presentation } from './routeGate';
import { createSession, type Session } from './session/createSession';

export interface App {
  session: Session;
  operations: ShellOperations;
}

/** Called before anything is drawn: the phone looks for a stored session while the first frame comes up. */
export function startApp(presentation?: Presentation): App {
  assertCurrentRuntimeConfig();
  const session = createSession(presentation);
  const operations = createShell(session);
  void session.restore();
  void loadAndroidAppearance();
  return { session, operations };
}
