import { type AppScreen, type Route, sameRoute } from '../../navigation/routes';
import type { ScreenName } from './screenArguments';

/** A route that this release has closed shows one sentence under this title. */
export interface ClosedScreen {
  closed: string;
}

const screens: Record<AppScreen, ScreenName | ClosedScreen | null> = {
  plaza: 'PlazaScreen',
  communities: 'CommunitiesScreen',
  publish: 'PublishScreen',
  notifications: 'NotificationsScreen',
  account: 'AccountScreen',

  postDetail: 'AndroidPostDetailEntry',
  author: 'AndroidAuthorScreen',
  search: 'AndroidSearchScreen',
  postEdit: 'PostEditScreen',
  savedPosts: null,

  community: 'CommunityScreen',
  createCommunity: 'IOSCreateCommunityScreen',
  joinApplications: 'AndroidJoinApplicationsScreen',
  communitySettings: 'CommunitySettingsScreen',
  communityMembers: 'CommunitySettingsScreen',

  courses: 'AndroidPublicCatalogScreen',
  courseDetail: 'AndroidCourseRouteStack',
  courseLesson: 'AndroidCourseRouteStack',
  manageCourses: 'ManageCoursesScreen',
  courseManageDetail: 'AndroidCourseAuthorScreen',
  activities: 'AndroidActivitiesScreen',
  activityDetail: 'ActivityDetailScreen',
  manageActivities: 'ManageActivitiesScreen',

  management: 'AndroidManagementScreen',
  joinApprovals: 'JoinApprovalsScreen',
  communityReports: 'CommunityReportsScreen',
  moderation: 'ModerationScreen',
  communityAnalytics: 'AndroidCommunityReportsScreen',
  memberEvents: 'AndroidCommunityReportsScreen',
  communityAudit: 'AndroidCommunityReportsScreen',
  growth: 'AndroidGrowthReadScreen',
  contributions: 'AndroidGrowthReadScreen',
  creationCodes: 'AndroidGrowthReadScreen',
  manageRedemptions: 'AndroidGrowthReadScreen',
  myPromotion: { closed: '个人邀请暂未开放' },
  redemption: { closed: '交易功能暂未开放' },

  diamonds: 'AndroidDiamondEntry',
  earnings: 'AndroidDiamondEntry',
  orders: 'AndroidOrdersEntry',
  resources: 'AndroidResourcesScreen',
  merchant: 'AndroidMerchantOnboardingScreen',
  finance: 'AndroidMerchantOperationsScreen',
  refunds: 'AndroidMerchantOperationsScreen',

  settings: 'SettingsScreen',
  privacy: 'PrivacyScreen',
  profile: 'ProfileScreen',
  security: 'SecurityScreen',
  feedback: 'FeedbackScreen',
  notificationSettings: 'NotificationSettingsScreen',
  myContent: 'MyContentScreen',
  myActivities: 'MyActivitiesScreen',
  myCourses: 'MyCoursesScreen',
};

/** Routes whose id names a screen of its own. */
export const specialRoutes: (Route & { shows: ScreenName })[] = [
  { screen: 'communities', entityId: 'rankings', shows: 'AndroidCommunityRankingsScreen' },
  { screen: 'settings', entityId: 'blocked-users', shows: 'AndroidBlockedUsersScreen' },
  { screen: 'settings', entityId: 'account-deletion', shows: 'AndroidAccountDeletionScreen' },
];

/** What a route shows; null leaves its layer empty. */
export function screenOfRoute({ screen, entityId }: Route): ScreenName | ClosedScreen | null {
  if (screen === 'activities' && !entityId) return 'AndroidPublicCatalogScreen';
  return specialRoutes.find((route) => sameRoute(route, { screen, entityId }))?.shows ?? screens[screen];
}
