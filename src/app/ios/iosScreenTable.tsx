import type { AppScreen, Route } from '../../navigation/routes';
import { type IOSScreen, iosScreen } from './iosScreen';

/** 'orders' takes any id or none, 'settings/blocked-users' only that id, and 'courses/' only none. */
export type RoutePattern = AppScreen | `${AppScreen}/${string}`;

/** The routes that have a screen of their own on iOS, in alphabetical order. Never import one at the top. */
export const iosScreenTable: Partial<Record<RoutePattern, IOSScreen>> = {
  'communities/rankings': iosScreen(
    () => import('../../communities/rankings/IOSCommunityRankingsScreen'),
    ({ IOSCommunityRankingsScreen }, { token, access, navigate, onSelectCommunity }) => (
      <IOSCommunityRankingsScreen {...{ token, access, navigate, onSelectCommunity }} />
    ),
  ),
};

export const iosScreenOf = ({ screen, entityId = '' }: Route): IOSScreen | undefined =>
  iosScreenTable[`${screen}/${entityId}`] ?? iosScreenTable[screen];
