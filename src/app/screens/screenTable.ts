import type { ComponentType } from 'react';

import type { PartArguments } from './partArguments';
import type { ScreenArguments } from './screenArguments';

/**
 * Where the code of each screen is; it's loaded when the screen is first shown. To add yours, add one line
 * in alphabetical order, under the name of its component, which its file exports:
 *
 *   AndroidSearchScreen: () => import('../../social/search/AndroidSearchScreen'),
 *
 * `screenArguments.ts` says what the screen is given, and which names there are. The types demand a line
 * for each of them. Never import a screen at the top of this file.
 */
export const screenTable: ScreenTable = {
  AccountScreen: () => import('../../account/hub/AccountScreen'),
  ActivityDetailScreen: () => import('../../activities/detail/ActivityDetailScreen'),
  AndroidAccountDeletionScreen: () => import('../../account/deletion/AndroidAccountDeletionScreen'),
  AndroidActivitiesScreen: () => import('../../activities/page/AndroidActivitiesScreen'),
  AndroidAuthorScreen: () => import('../../social/authors/AndroidAuthorScreen'),
  AndroidBlockedUsersScreen: () => import('../../account/blocked/AndroidBlockedUsersScreen'),
  AndroidCommunityRankingsScreen: () => import('../../communities/rankings/AndroidCommunityRankingsScreen'),
  AndroidCommunityReportsScreen: () => import('../../management/reports/AndroidCommunityReportsScreen'),
  AndroidCourseAuthorScreen: () => import('../../courses/authoring/screen/AndroidCourseAuthorScreen'),
  AndroidCourseReviewEntry: () => import('../../courses/review/AndroidCourseReviewEntry'),
  AndroidCourseRouteStack: () => import('../../courses/stack/AndroidCourseRouteStack'),
  AndroidDiamondEntry: () => import('../../wallet/account/AndroidDiamondEntry'),
  AndroidFreeCourseClaim: () => import('../../courses/purchase/AndroidFreeCourseClaim'),
  AndroidGrowthReadScreen: () => import('../../growth/AndroidGrowthReadScreen'),
  AndroidJoinApplicationsScreen: () => import('../../communities/applications/AndroidJoinApplicationsScreen'),
  AndroidManagementScreen: () => import('../../management/workspace/AndroidManagementScreen'),
  AndroidMerchantOnboardingScreen: () => import('../../merchant/onboarding/AndroidMerchantOnboardingScreen'),
  AndroidMerchantOperationsScreen: () =>
    import('../../merchant/operations/workspace/AndroidMerchantOperationsScreen'),
  AndroidOrdersEntry: () => import('../../commerce/orders/AndroidOrdersEntry'),
  AndroidPostDetailEntry: () => import('../../social/posts/AndroidPostDetailEntry'),
  AndroidPublicCatalogScreen: () => import('../../courses/catalogue/AndroidPublicCatalogScreen'),
  AndroidResourcesScreen: () => import('../../wallet/plans/AndroidResourcesScreen'),
  AndroidSearchScreen: () => import('../../social/search/AndroidSearchScreen'),
  AuthScreen: () => import('../../auth/sign-in/AuthScreen'),
  CommunitiesScreen: () => import('../../communities/directory/CommunitiesScreen'),
  CommunityReportsScreen: () => import('../../management/records/CommunityReportsScreen'),
  CommunityScreen: () => import('../../communities/home/CommunityScreen'),
  CommunitySettingsScreen: () => import('../../management/settings/CommunitySettingsScreen'),
  CourseDetailScreen: () => import('../../courses/detail/CourseDetailScreen'),
  CourseLessonScreen: () => import('../../courses/lesson/CourseLessonScreen'),
  FeedbackScreen: () => import('../../account/feedback/FeedbackScreen'),
  IOSCreateCommunityScreen: () => import('../../communities/creation/IOSCreateCommunityScreen'),
  JoinApprovalsScreen: () => import('../../management/approvals/JoinApprovalsScreen'),
  ManageActivitiesScreen: () => import('../../activities/manage/workspace/ManageActivitiesAndroid'),
  ManageCoursesScreen: () => import('../../courses/manage/ManageCoursesScreen'),
  ModerationScreen: () => import('../../management/moderation/ModerationScreen'),
  MyActivitiesScreen: () => import('../../account/myActivities/MyActivitiesScreen'),
  MyContentScreen: () => import('../../account/myContent/MyContentScreen'),
  MyCoursesScreen: () => import('../../account/myCourses/MyCoursesScreen'),
  NotificationSettingsScreen: () => import('../../account/notificationSettings/NotificationSettingsScreen'),
  NotificationsScreen: () => import('../../account/notifications/NotificationsScreen'),
  PlazaScreen: () => import('../../social/plaza/PlazaScreen'),
  PostEditScreen: () => import('../../publishing/edit/PostEditScreen'),
  PrivacyScreen: () => import('../../account/privacy/PrivacyScreen'),
  ProfileScreen: () => import('../../account/profile/ProfileScreen'),
  PublishScreen: () => import('../../publishing/PublishScreen'),
  SecurityScreen: () => import('../../account/security/SecurityScreen'),
  SettingsScreen: () => import('../../account/settings/SettingsScreen'),
};

/** Routes' screens, and the parts that some of them leave room for. */
export type TableArguments = ScreenArguments & PartArguments;

export type ScreenTable = {
  [Name in keyof TableArguments]: () => Promise<Record<Name, ComponentType<TableArguments[Name]>>>;
};
