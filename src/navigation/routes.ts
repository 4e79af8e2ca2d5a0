import { isOneOf } from '../core/json';

/** Every screen that a route can name. */
export const appScreens = [
  'plaza',
  'communities',
  'createCommunity',
  'community',
  'postDetail',
  'author',
  'search',
  'joinApprovals',
  'communityReports',
  'joinApplications',
  'communityAnalytics',
  'memberEvents',
  'communityAudit',
  'postEdit',
  'activities',
  'activityDetail',
  'courses',
  'courseDetail',
  'courseLesson',
  'publish',
  'account',
  'settings',
  'privacy',
  'profile',
  'myContent',
  'savedPosts',
  'myActivities',
  'myCourses',
  'notifications',
  'notificationSettings',
  'security',
  'feedback',
  'earnings',
  'diamonds',
  'management',
  'communitySettings',
  'communityMembers',
  'moderation',
  'manageActivities',
  'manageCourses',
  'courseManageDetail',
  'growth',
  'myPromotion',
  'manageRedemptions',
  'contributions',
  'creationCodes',
  'redemption',
  'refunds',
  'merchant',
  'finance',
  'resources',
  'orders',
] as const;

export type AppScreen = (typeof appScreens)[number];

/** In the order in which a swipe walks through them. */
export const rootTabs = ['plaza', 'communities', 'publish', 'notifications', 'account'] as const;

export type RootTab = (typeof rootTabs)[number];

export interface Route {
  readonly screen: AppScreen;
  readonly entityId?: string;
}

/** Asks the shell to go to a screen. Unsaved edits can hold the user back. */
export type Navigate = (screen: AppScreen, entityId?: string) => void;

export function isAppScreen(value: unknown): value is AppScreen {
  return isOneOf(appScreens, value);
}

export function isRootTab(screen: string): screen is RootTab {
  return isOneOf(rootTabs, screen);
}

/** A root tab as such: the directory, a search or the rankings inside a tab are ordinary places. */
export function isRootRoute(route: Route): route is { readonly screen: RootTab } {
  return isRootTab(route.screen) && route.entityId === undefined;
}

export function createRoute(screen: AppScreen, entityId?: string | null): Route {
  return entityId ? { screen, entityId } : { screen };
}

export function sameRoute(a: Route, b: Route): boolean {
  return a.screen === b.screen && a.entityId === b.entityId;
}
