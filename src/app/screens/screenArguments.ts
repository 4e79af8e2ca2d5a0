import { API_URL } from '../../core/api';
import { type AccessContext, androidBusinessPermission } from '../../navigation/access';
import { parseMemberReportTarget } from '../../navigation/memberReportTarget';
import type { Navigate, Route } from '../../navigation/routes';
import type { User } from '../../navigation/user';
import { coursePages } from './coursePages';

/** What the shell has to offer to the screens of a signed-in user. */
export interface Shell {
  accountId: string;
  token: string;
  user: User;
  access: AccessContext | null;
  /** Money may be moved on this phone at this moment. */
  commerceAvailable: boolean;
  /** From a screen that is the newest place in the history, going to its parent counts as a step back. */
  navigate: Navigate;
  /** The same without that: for screens that hold a stack of their own. */
  plainNavigate: Navigate;
  /** True when the community is now the current one. */
  onSelectCommunity: (communityId: string) => Promise<boolean>;
  /** Reads the access context again, for the current community unless another is named. */
  onRefreshAccess: (communityId?: string) => Promise<AccessContext | null>;
  /** Opens the management of the current community. */
  onOpenManagement: () => void;
  /** Makes the community current, then opens its management. */
  onManageCommunity: (communityId: string) => void;
  onUserUpdated: (user: User) => void;
  onLogout: () => Promise<void>;
}

function may(shell: Shell, communityId: string | undefined, ...capabilities: string[]): boolean {
  return androidBusinessPermission(shell.access, shell.accountId, communityId, capabilities);
}

function member({ accountId, token, navigate }: Shell) {
  return { accountId, token, navigate };
}

function memberWithAccess(shell: Shell) {
  return { ...member(shell), access: shell.access };
}

function communityMember(shell: Shell, { entityId }: Route) {
  return { ...memberWithAccess(shell), communityId: entityId };
}

function reviewer({ accountId, token, access, onRefreshAccess }: Shell, { entityId = '' }: Route) {
  return { accountId, token, access, onRefreshAccess, communityId: entityId };
}

/** The workbench for a community's courses or activities. */
function organizer(shell: Shell, communityId: string, capability: string) {
  return {
    ...member(shell),
    communityId,
    contextVersion: shell.access?.contextVersion || 'pending',
    commerceFeaturesEnabled: may(shell, communityId, capability),
    acceptanceSandbox: false,
  };
}

const refreshAccess = (shell: Shell) => async (): Promise<void> => {
  await shell.onRefreshAccess();
};

/** What each screen is given, by the name of its component. */
export const screenArguments = {
  // The tabs.
  PlazaScreen: ({ token, access, navigate }: Shell) => ({ token, access, navigate }),
  CommunitiesScreen: (shell: Shell, { entityId }: Route) => ({
    ...memberWithAccess(shell),
    discover: entityId === 'discover',
    searchQuery: entityId === 'discover' ? undefined : entityId,
    onSelectCommunity: shell.onSelectCommunity,
    onRefreshAccess: shell.onRefreshAccess,
    onOpenManagement: shell.onOpenManagement,
    iosDiamondMarketplaceEnabled: false,
    acceptanceSandbox: false,
  }),
  AndroidCommunityRankingsScreen: ({ token, access, navigate, onSelectCommunity }: Shell) => ({
    token,
    access,
    navigate,
    onSelectCommunity,
  }),
  PublishScreen: (shell: Shell) => ({
    ...memberWithAccess(shell),
    commerceFeaturesEnabled: may(
      shell,
      shell.access?.currentCommunity?.communityId,
      'activity.create',
      'course.create',
    ),
    onRefreshAccess: shell.onRefreshAccess,
    onSelectCommunity: shell.onSelectCommunity,
    acceptanceSandbox: false,
  }),
  NotificationsScreen: memberWithAccess,
  AccountScreen: (shell: Shell) => ({
    user: shell.user,
    access: shell.access,
    navigate: shell.navigate,
    commerceFeaturesEnabled: shell.commerceAvailable,
    onSelectCommunity: shell.onSelectCommunity,
    onManageCommunity: shell.onManageCommunity,
    fullSandboxAcceptanceEnabled: false,
  }),

  // Posts and search.
  AndroidPostDetailEntry: (shell: Shell, { entityId = '' }: Route) => ({
    ...memberWithAccess(shell),
    postId: entityId,
    paidContentEnabled: shell.commerceAvailable,
  }),
  AndroidAuthorScreen: (shell: Shell, { entityId = '' }: Route) => ({ ...member(shell), authorId: entityId }),
  AndroidSearchScreen: memberWithAccess,
  AndroidPublicCatalogScreen: (shell: Shell, { screen }: Route) => ({
    ...member(shell),
    kind: screen === 'activities' ? ('activities' as const) : ('courses' as const),
  }),
  PostEditScreen: (shell: Shell, { entityId = '' }: Route) => ({
    ...memberWithAccess(shell),
    postId: entityId,
    onRefreshAccess: shell.onRefreshAccess,
  }),

  // Communities.
  IOSCreateCommunityScreen: (shell: Shell) => ({
    ...memberWithAccess(shell),
    onActivate: shell.onSelectCommunity,
  }),
  CommunityScreen: (shell: Shell, { entityId = '' }: Route) => ({
    ...memberWithAccess(shell),
    communityId: entityId,
    onSelectCommunity: shell.onSelectCommunity,
    onOpenManagement: shell.onOpenManagement,
    onMembershipChanged: refreshAccess(shell),
    readOnly: false,
  }),
  AndroidJoinApplicationsScreen: (shell: Shell, { entityId = '' }: Route) => ({
    ...memberWithAccess(shell),
    communityId: entityId,
  }),
  CommunitySettingsScreen: (shell: Shell, { screen, entityId = '' }: Route) => ({
    ...memberWithAccess(shell),
    communityId: entityId,
    membersOnly: screen === 'communityMembers',
    canReadMemberRecords: may(shell, entityId, 'members.manage'),
    commerceFeaturesEnabled: may(shell, entityId, 'community.settings.manage'),
    onRefreshAccess: shell.onRefreshAccess,
    acceptanceSandbox: false,
  }),

  // Courses and activities.
  AndroidCourseRouteStack: (shell: Shell, { screen, entityId = '' }: Route) => {
    const [courseId = '', lessonId = ''] = entityId.split('|');
    const { accountId, token, access } = shell;
    return {
      navigate: shell.plainNavigate,
      scope: {
        accountId,
        sessionKey: token,
        communityId: access?.currentCommunity?.communityId ?? null,
        accessVersion: access?.contextVersion ?? null,
        courseId,
        apiUrl: API_URL,
      },
      route:
        screen === 'courseLesson'
          ? { screen: 'courseLesson' as const, lessonId }
          : { screen: 'courseDetail' as const },
      ...coursePages(shell),
    };
  },
  AndroidActivitiesScreen: (shell: Shell, { entityId }: Route) => ({
    ...member(shell),
    ...(entityId && { activityId: entityId }),
  }),
  ActivityDetailScreen: ({ accountId, token, navigate }: Shell, { entityId = '' }: Route) => ({
    userId: accountId,
    token,
    navigate,
    activityId: entityId,
  }),
  ManageActivitiesScreen: (shell: Shell, { entityId = '' }: Route) =>
    organizer(shell, entityId, 'activity.manage'),
  ManageCoursesScreen: (shell: Shell, { entityId = '' }: Route) => ({
    ...organizer(shell, entityId, 'course.manage'),
    onOpenCourse: (courseId: string) => shell.navigate('courseManageDetail', courseId),
  }),
  AndroidCourseAuthorScreen: (shell: Shell, { entityId = '' }: Route) => ({
    accountId: shell.accountId,
    token: shell.token,
    communityId: shell.access?.currentCommunity?.communityId ?? '',
    courseId: entityId,
    allowDeliverySubmission: shell.commerceAvailable,
  }),

  // Management.
  AndroidManagementScreen: (shell: Shell, { entityId }: Route) => ({
    ...memberWithAccess(shell),
    navigate: shell.plainNavigate,
    target: entityId,
    commerceFeaturesEnabled: shell.commerceAvailable,
  }),
  JoinApprovalsScreen: reviewer,
  CommunityReportsScreen: reviewer,
  AndroidCommunityReportsScreen: (shell: Shell, route: Route) => {
    const kinds = {
      communityAnalytics: 'analytics',
      memberEvents: 'members',
      communityAudit: 'audit',
    } as const;
    const kind = kinds[route.screen as keyof typeof kinds];
    const target =
      kind === 'members' ? (parseMemberReportTarget(route.entityId) ?? { communityId: '' }) : null;
    return { ...communityMember(shell, route), ...target, kind };
  },
  ModerationScreen: ({ token, navigate }: Shell, { entityId = '' }: Route) => ({
    token,
    navigate,
    communityId: entityId,
  }),
  AndroidGrowthReadScreen: (shell: Shell, route: Route) => ({
    ...communityMember(shell, route),
    mode: route.screen as 'growth' | 'contributions' | 'creationCodes' | 'manageRedemptions',
  }),

  // Money.
  AndroidDiamondEntry: (shell: Shell, { screen }: Route) => ({
    ...member(shell),
    ...(screen === 'earnings' ? { earnings: true } : { transactionsEnabled: shell.commerceAvailable }),
  }),
  AndroidResourcesScreen: (shell: Shell, route: Route) => ({
    ...communityMember(shell, route),
    onRefreshAccess: refreshAccess(shell),
  }),
  AndroidOrdersEntry: member,
  AndroidMerchantOnboardingScreen: communityMember,
  AndroidMerchantOperationsScreen: (shell: Shell, route: Route) => ({
    ...communityMember(shell, route),
    mode: route.screen as 'finance' | 'refunds',
  }),

  // The account.
  SettingsScreen: ({ user, navigate, onLogout }: Shell) => ({ user, navigate, onLogout }),
  AndroidBlockedUsersScreen: member,
  AndroidAccountDeletionScreen: ({ token, user, navigate, onLogout }: Shell) => ({
    token,
    user,
    navigate,
    onLogout,
  }),
  PrivacyScreen: ({ navigate }: Shell) => ({ navigate }),
  ProfileScreen: ({ token, user, navigate, onUserUpdated }: Shell) => ({
    token,
    user,
    navigate,
    onUserUpdated,
  }),
  SecurityScreen: ({ token, user, navigate, onUserUpdated, onLogout }: Shell) => ({
    token,
    user,
    navigate,
    onUserUpdated,
    onLogout,
  }),
  MyContentScreen: ({ token, navigate }: Shell) => ({ token, navigate }),
  MyActivitiesScreen: ({ token, navigate }: Shell) => ({ token, navigate }),
  MyCoursesScreen: ({ token, navigate }: Shell) => ({ token, navigate }),
  NotificationSettingsScreen: member,
  FeedbackScreen: member,
};

export type ScreenName = keyof typeof screenArguments;
export type ScreenArguments = { [Name in ScreenName]: ReturnType<(typeof screenArguments)[Name]> };
