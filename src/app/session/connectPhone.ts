import type { Route } from '../../navigation/routes';
import { invalidateOutdatedToken, presentNotificationsInForeground } from '../../navigation/push/pushDevice';
import { onForeground } from '../../platform/foreground';
import { links } from '../../platform/links';
import { push } from '../../platform/push';
import { parseDeepLink, resolveNotificationNavigation } from '../navigation/incomingRoutes';
import type { Session } from './createSession';

/** Brings links, notifications and returns to the app to the session. Answers the function that ends it. */
export function connectPhone(session: Session, openRoute: (route: Route) => Promise<void>): () => void {
  const open = (route: Route | null) => {
    if (route) void openRoute(route);
  };
  const openLink = (url: string) => open(parseDeepLink(url));
  const openNotification = (data: Record<string, unknown>) =>
    open(resolveNotificationNavigation(data.screen, data.entityId));

  async function openWhatStartedTheApp(): Promise<void> {
    const generation = session.routeEntryGeneration();
    const url = await links.launchUrl();
    // Whatever came in meanwhile is newer.
    if (url && session.routeEntryGeneration() === generation) openLink(url);
  }
  async function openTapThatStartedTheApp(): Promise<void> {
    const data = await push.launchTap();
    if (!data) return;
    openNotification(data);
    push.clearLaunchTap();
  }

  const endFormerNotifications = () => void invalidateOutdatedToken().catch(() => undefined);

  presentNotificationsInForeground();
  endFormerNotifications();
  const stops = [
    links.onUrl(openLink),
    push.onTap(openNotification),
    onForeground(() => void session.refreshInForeground()),
    onForeground(endFormerNotifications),
  ];
  openTapThatStartedTheApp().catch(() => undefined);
  openWhatStartedTheApp().catch(() => undefined);
  return () => stops.forEach((stop) => stop());
}
