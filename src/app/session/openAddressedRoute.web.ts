import { createRoute, isAppScreen } from '../../navigation/routes';
import type { Session } from './createSession';

/** For people at work on a screen: `…/#settings` or `…/#postDetail/ID` starts the browser phone there. */
export function openAddressedRoute(session: Session): void {
  const [screen, entityId] = decodeURIComponent(location.hash.slice(1)).split('/');
  if (isAppScreen(screen)) void session.openIncomingRoute(createRoute(screen, entityId));
}
