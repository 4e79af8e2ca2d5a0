import { type AppScreen, type Route, createRoute } from '../../navigation/routes';

/** Screens about one community, which show the new one after a switch. */
const communityScreens: readonly AppScreen[] = [
  'community',
  'management',
  'communitySettings',
  'moderation',
  'manageActivities',
  'manageCourses',
];

/** What to show once the user has made another community the current one. */
export function communitySwitchNavigation(
  platform: 'android' | 'ios',
  route: Route,
  communityId: string,
): Route {
  if (platform === 'ios') return createRoute('community', communityId);
  return communityScreens.includes(route.screen) ? createRoute(route.screen, communityId) : route;
}
