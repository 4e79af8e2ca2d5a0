/*
 * Ties routes to iOS screens whose code is fetched only when needed. A lookup turns a route into a
 * pattern, trying the screen with its id before the bare screen, and the pattern then picks a lazy
 * component from the table. Each entry pairs an import with a draw function that hands on just the
 * scene inputs its screen takes. A route without an entry gives undefined, so callers need another
 * way to draw it.
 */
import type { AppScreen, Route } from '../../navigation/routes';
import { type IOSScreen, iosScreen } from './iosScreen';

/** 'orders' takes any id or none, 'settings/blocked-users' only that id, and 'courses/' only none. */
export type RoutePattern = AppScreen | `${AppScreen}/${string}`;

/**
 * One component serves 'earnings', 'orders' and 'refunds', so the three share a single lazy load.
 * The screen has to come from the scene's inputs here, as nothing else tells the three apart.
 */
const accountService = iosScreen(
  () => import('../../ios/finance/IOSAccountServiceScreen'),
  ({ IOSAccountServiceScreen }, { screen, entityId, token, accountId, navigate }) => (
    <IOSAccountServiceScreen {...{ screen, entityId, token, accountId, navigate }} />
  ),
);

/**
 * Shared by 'growth' and 'redemption' in the same way: one component, with `screen` from the
 * inputs saying which of the two is shown.
 */
const personalHistory = iosScreen(
  () => import('../../ios/growth/records/IOSPersonalHistoryScreen'),
  ({ IOSPersonalHistoryScreen }, { screen, token, accountId, contextVersion, access, navigate }) => (
    <IOSPersonalHistoryScreen {...{ screen, token, accountId, contextVersion, access, navigate }} />
  ),
);

/**
 * The id doubles as a filter. With 'mine' the result is personalOnly true and an empty community
 * id; with 'mine:C7' the slice drops the five characters of 'mine:' and leaves 'C7'. No id counts
 * as an empty string, which makes personalOnly false. The screen is fixed by the argument, so each
 * call makes a component of its own, though both import the same module.
 */
const communityRecords = (screen: 'contributions' | 'creationCodes') =>
  iosScreen(
    () => import('../../ios/growth/records/IOSCommunityRecordsScreen'),
    ({ IOSCommunityRecordsScreen }, { entityId = '', token, accountId, access, navigate }) => (
      <IOSCommunityRecordsScreen
        {...{ screen, token, accountId, access, navigate }}
        personalOnly={entityId === 'mine' || entityId.startsWith('mine:')}
        personalCommunityId={entityId.slice('mine:'.length)}
      />
    ),
  );

/**
 * Takes the screen from the argument and not from the scene's inputs, so each table entry has its
 * own component and the wrong records can't be drawn by a mismatch between the two.
 */
const operationalRecords = (screen: 'merchant' | 'finance' | 'resources') =>
  iosScreen(
    () => import('../../ios/records/IOSOperationalRecordsScreen'),
    ({ IOSOperationalRecordsScreen }, { token, accountId, access, navigate }) => (
      <IOSOperationalRecordsScreen {...{ screen, token, accountId, access, navigate }} />
    ),
  );

/** The routes that have a screen of their own on iOS, in alphabetical order. Never import one at the top. */
export const iosScreenTable: Partial<Record<RoutePattern, IOSScreen>> = {
  'activities/': iosScreen(
    () => import('../../ios/catalog/IOSPublicCatalogScreen'),
    ({ IOSPublicCatalogScreen }, { navigate, accountId }) => (
      <IOSPublicCatalogScreen kind="activities" scopeKey={accountId} {...{ navigate }} />
    ),
  ),
  'communities/rankings': iosScreen(
    () => import('../../communities/rankings/IOSCommunityRankingsScreen'),
    ({ IOSCommunityRankingsScreen }, { token, access, navigate, onSelectCommunity }) => (
      <IOSCommunityRankingsScreen {...{ token, access, navigate, onSelectCommunity }} />
    ),
  ),
  contributions: communityRecords('contributions'),
  'courses/': iosScreen(
    () => import('../../ios/catalog/IOSPublicCatalogScreen'),
    ({ IOSPublicCatalogScreen }, { navigate, accountId }) => (
      <IOSPublicCatalogScreen kind="courses" scopeKey={accountId} {...{ navigate }} />
    ),
  ),
  creationCodes: communityRecords('creationCodes'),
  earnings: accountService,
  finance: operationalRecords('finance'),
  growth: personalHistory,
  manageActivities: iosScreen(
    () => import('../../ios/activities/workbench/ManageActivitiesIOS'),
    ({ ManageActivitiesIOS }, { token, accountId, communityId, entityId, contextVersion, navigate }) => (
      <ManageActivitiesIOS
        communityId={entityId ?? communityId}
        {...{ token, accountId, contextVersion, navigate }}
      />
    ),
  ),
  merchant: operationalRecords('merchant'),
  myPromotion: iosScreen(
    () => import('../../ios/growth/referral/IOSPersonalPromotionScreen'),
    ({ IOSPersonalPromotionScreen }, { navigate, token, accountId, communityId }) => (
      <IOSPersonalPromotionScreen {...{ navigate, token, accountId, communityId }} />
    ),
  ),
  orders: accountService,
  plaza: iosScreen(
    () => import('../../ios/plaza/legacy/PlazaIOS'),
    ({ PlazaIOS }, { token, access, navigate }) => <PlazaIOS {...{ token, access, navigate }} />,
  ),
  postDetail: iosScreen(
    () => import('../../ios/social/detail/PostDetailIOS'),
    ({ PostDetailIOS }, { token, entityId: postId = '', access, navigate }) => (
      <PostDetailIOS {...{ token, postId, access, navigate }} />
    ),
  ),
  postEdit: iosScreen(
    () => import('../../ios/publishing/edit/PostEditIOS'),
    ({ PostEditIOS }, { token, entityId: postId = '', accountId, access, navigate }) => (
      <PostEditIOS {...{ token, postId, accountId, access, navigate }} />
    ),
  ),
  publish: iosScreen(
    () => import('../../ios/publishing/composer/PublishIOS'),
    ({ PublishIOS }, { token, access, accountId, navigate, onRefreshAccess, onSelectCommunity }) => (
      <PublishIOS {...{ token, access, accountId, navigate, onRefreshAccess, onSelectCommunity }} />
    ),
  ),
  redemption: personalHistory,
  refunds: accountService,
  resources: operationalRecords('resources'),
  savedPosts: iosScreen(
    () => import('../../ios/savedPosts/IOSSavedPostsScreen'),
    ({ IOSSavedPostsScreen }, { token, accountId, navigate }) => (
      <IOSSavedPostsScreen {...{ token, accountId, navigate }} />
    ),
  ),
  search: iosScreen(
    () => import('../../ios/search/SearchScreen'),
    ({ SearchScreen }, { token, access, navigate }) => <SearchScreen {...{ token, access, navigate }} />,
  ),
  'settings/account-deletion': iosScreen(
    () => import('../../ios/account/deletion/IOSAccountDeletionScreen'),
    ({ IOSAccountDeletionScreen }, { token, user, navigate, onLogout }) => (
      <IOSAccountDeletionScreen {...{ token, user, navigate, onLogout }} />
    ),
  ),
  'settings/blocked-users': iosScreen(
    () => import('../../ios/blocked/IOSBlockedUsersScreen'),
    ({ IOSBlockedUsersScreen }, { token, navigate }) => <IOSBlockedUsersScreen {...{ token, navigate }} />,
  ),
};

/**
 * The exact pattern has to be tried first, or a bare entry would hide one made for a certain id. A
 * missing id becomes an empty string: 'courses' without an id asks for 'courses/' and finds it,
 * while 'courses' with id 7 asks for 'courses/7', then 'courses', and finds neither. 'orders' with
 * id 7 misses 'orders/7' and falls back to 'orders'.
 */
export const iosPatternOf = ({ screen, entityId = '' }: Route): RoutePattern | undefined =>
  ([`${screen}/${entityId}`, screen] as const).find((pattern) => iosScreenTable[pattern]);

/**
 * Hands out the table's own object, so the same route gives the same component type at every call.
 * A component made anew during drawing would lose its state each time.
 */
export function iosScreenOf(route: Route): IOSScreen | undefined {
  const pattern = iosPatternOf(route);
  return pattern && iosScreenTable[pattern];
}
