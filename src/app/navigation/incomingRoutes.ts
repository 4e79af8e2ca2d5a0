import { PRODUCTION_WEB_ORIGIN } from '../../core/settings';
import { parseUrl } from '../../core/url';
import { navigationFromAction, outsideId } from '../../navigation/actionRoutes';
import { type AppScreen, type Route, isRootTab } from '../../navigation/routes';

const webHost = () => parseUrl(PRODUCTION_WEB_ORIGIN)?.hostname ?? '';

const screenOfFolder = new Map<string, AppScreen>([
  ['people', 'author'],
  ['posts', 'postDetail'],
  ['post', 'postDetail'],
  ['activities', 'activityDetail'],
  ['activity', 'activityDetail'],
  ['courses', 'courseDetail'],
  ['course', 'courseDetail'],
]);

function decoded(segment: string): string | null {
  try {
    const text = decodeURIComponent(segment);
    return outsideId.test(text) ? text : null;
  } catch {
    return null;
  }
}

/** The non-empty pieces of a link that is the app's own or leads to the platform's site. */
function linkSegments(url: URL): string[] | null {
  if (url.username || url.password || url.port) return null;
  const segments = url.pathname.split('/');
  // "zentrova://posts/1" has a host, "zentrova:posts/1" has none.
  if (url.protocol === 'zentrova:') segments.unshift(url.hostname);
  else if (url.protocol !== 'https:' || url.hostname !== webHost()) return null;
  return segments.filter(Boolean);
}

const withoutApp = <T>(segments: readonly T[]) => (segments[0] === 'app' ? segments.slice(1) : segments);

/** The route that an address opens. Anything but the few exact forms opens nothing. */
export function parseDeepLink(text: string): Route | null {
  const url = parseUrl(text);
  if (!url || url.hash) return null;
  const decodedSegments = linkSegments(url)?.map(decoded);
  if (!decodedSegments?.every((segment) => segment !== null)) return null;

  const segments = withoutApp(decodedSegments);
  const [folder, id, lessonId] = segments;
  const query = [...url.searchParams];
  if (folder === 'communities' && id && segments.length === 2) return communityLink(id, query);
  if (!folder || query.length > 0) return null;
  if (folder === 'learn' && id && lessonId && segments.length === 3) {
    return { screen: 'courseLesson', entityId: `${id}|${lessonId}` };
  }
  if (segments.length > 2) return null;
  const screen = screenOfFolder.get(folder);
  return screen && id ? { screen, entityId: id } : navigationFromAction(folder, id);
}

function communityLink(communityId: string, query: readonly [string, string][]): Route | null {
  const [parameter, ...others] = query;
  if (!parameter) return { screen: 'community', entityId: communityId };
  const [name, value] = parameter;
  const postId = value.trim();
  return name === 'post' && others.length === 0 && outsideId.test(postId)
    ? { screen: 'postDetail', entityId: postId }
    : null;
}

export function isTrustedDeepLink(text: string): boolean {
  return parseDeepLink(text) !== null;
}

/** More tolerant: query and fragment are ignored. */
export function resolveIncomingLink(text: string): Route | null {
  const url = parseUrl(text);
  const segments = url && linkSegments(url);
  const [folder, first, second, ...rest] = withoutApp(segments ?? []);
  if (!folder || rest.length > 0) return null;
  if (first === undefined) {
    const tab = folder === 'messages' ? 'notifications' : folder === 'me' ? 'account' : folder;
    return isRootTab(tab) ? { screen: tab } : null;
  }
  const id = decoded(first);
  if (!id) return null;
  if (second !== undefined) {
    const lessonId = decoded(second);
    return folder === 'learn' && lessonId ? { screen: 'courseLesson', entityId: `${id}|${lessonId}` } : null;
  }
  const screen = ['community', 'communities'].includes(folder) ? 'community' : screenOfFolder.get(folder);
  return screen ? { screen, entityId: id } : null;
}

/** Where the tap on a system notification leads, from the notification's own data. */
export function resolveNotificationNavigation(screen: unknown, entityId: unknown): Route | null {
  switch (screen) {
    case 'plaza':
    case 'communities':
    case 'notifications':
    case 'account':
      return { screen };
    case 'community':
    case 'postDetail':
    case 'activityDetail':
    case 'courseDetail':
      return typeof entityId === 'string' && outsideId.test(entityId) ? { screen, entityId } : null;
    default:
      return null;
  }
}
