import { androidManagementParent } from '../../navigation/managementTarget';
import { memberReportParent } from '../../navigation/memberReportTarget';
import type { AndroidNavigationState, CommitRoute } from '../../navigation/navigationState';
import {
  type AppScreen,
  type Navigate,
  type RootTab,
  type Route,
  createRoute,
  isRootTab,
  sameRoute,
} from '../../navigation/routes';

const parents: Partial<Record<AppScreen, AppScreen>> = {
  activities: 'plaza',
  courses: 'plaza',
  postDetail: 'plaza',
  author: 'plaza',
  search: 'plaza',
  courseDetail: 'courses',
  activityDetail: 'myActivities',
  postEdit: 'myContent',
  profile: 'account',
  settings: 'account',
  myCourses: 'account',
  management: 'account',
  earnings: 'account',
  diamonds: 'account',
  orders: 'account',
  privacy: 'settings',
  security: 'settings',
  feedback: 'settings',
  notificationSettings: 'notifications',
  communitySettings: 'management',
  moderation: 'management',
  manageActivities: 'management',
  manageCourses: 'management',
  joinApplications: 'management',
  communityAnalytics: 'management',
  communityAudit: 'management',
  finance: 'management',
  refunds: 'management',
  resources: 'management',
  merchant: 'management',
  growth: 'management',
  contributions: 'management',
  creationCodes: 'management',
  manageRedemptions: 'management',
  courseManageDetail: 'manageCourses',
  redemption: 'communities',
  createCommunity: 'communities',
};

/** The place above a screen, wherever the user came from. */
export function androidScreenParent({ screen, entityId }: Route): Route | null {
  switch (screen) {
    case 'management': {
      const parent = androidManagementParent(entityId);
      if (parent) return parent;
      break;
    }
    case 'communities':
      return entityId === 'discover' || entityId === 'rankings' ? { screen } : null;
    case 'courseLesson': {
      const courseId = entityId?.split('|')[0];
      return courseId ? { screen: 'courseDetail', entityId: courseId } : null;
    }
    case 'memberEvents':
      return memberReportParent(entityId);
  }
  const parent = parents[screen];
  if (!parent) return null;
  return createRoute(parent, parent === 'management' ? entityId : undefined);
}

/** Does a screen that asks for this route mean "back to where I belong"? */
export function isAndroidScreenReturn(from: Route, to: Route): boolean {
  if (from.screen === 'community' && sameRoute(to, { screen: 'communities' })) return true;
  const parent = androidScreenParent(from);
  if (parent?.screen !== to.screen) return false;
  if (to.screen === 'manageCourses') return true;
  if (to.screen === 'management' && to.entityId === undefined) return true;
  return sameRoute(parent, to);
}

/** The navigate that screens are given: going to one's own parent is going back. */
export function createAndroidScreenNavigate({
  navigation,
  navigate,
  commit,
}: {
  navigation: AndroidNavigationState;
  navigate: Navigate;
  commit: CommitRoute;
}): Navigate {
  return (screen, entityId) => {
    const target = createRoute(screen, entityId);
    if (isAndroidScreenReturn(navigation.currentRoute(), target)) navigation.back(target, commit, () => {});
    else navigate(screen, entityId);
  };
}

const titles: Record<RootTab, string> = {
  plaza: '广场',
  communities: '社群',
  publish: '发布',
  notifications: '动态',
  account: '我的',
};

export function androidRootPageTitle(screen: AppScreen): string | undefined {
  return isRootTab(screen) ? titles[screen] : undefined;
}
