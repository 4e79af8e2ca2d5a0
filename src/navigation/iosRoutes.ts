/*
 * Holds the rules by which routes on iOS get their titles, tabs and starting stacks. A route from
 * outside goes through iosInitialRouteChain, which asks whether it is a tab's own screen, then
 * finds its tab and, for a lesson, its course. Ids that carry two facts join them with a bar:
 * course and lesson, or course and the word purchase. The functions keep no state.
 */
import { type AppScreen, isRootTab, type RootTab, rootTabs, type Route } from './routes';

export const iosTabs = rootTabs;
export const isIOSTab = isRootTab;

/**
 * Shares its screen with the communities tab and differs by id alone, so a check of the screen
 * name doesn't tell the two apart.
 */
export const iosRankingRoute: Route = { screen: 'communities', entityId: 'rankings' };

export const iosRouteTitles: Record<AppScreen, string> = {
  plaza: '广场',
  communities: '社群',
  community: '社群内容',
  postDetail: '图文详情',
  author: '作者资料',
  search: '搜索',
  createCommunity: '创建社群',
  joinApprovals: '入群申请审批',
  communityReports: '日志与经营数据',
  joinApplications: '入群申请',
  communityAnalytics: '经营数据',
  memberEvents: '成员动态',
  communityAudit: '操作记录',
  postEdit: '编辑图文',
  activities: '活动',
  activityDetail: '活动详情',
  courses: '课堂',
  courseDetail: '课程详情',
  courseLesson: '课节学习',
  publish: '发布',
  account: '我的',
  settings: '设置',
  privacy: '隐私与协议',
  profile: '个人资料',
  myContent: '我的内容',
  savedPosts: '我的收藏',
  myActivities: '我的活动',
  myCourses: '我的课程',
  notifications: '动态',
  notificationSettings: '通知设置',
  security: '账号安全',
  feedback: '帮助与反馈',
  earnings: '收益中心',
  diamonds: '钻石账户',
  management: '社群管理',
  communitySettings: '社群设置',
  communityMembers: '成员与权限',
  moderation: '内容审核',
  manageActivities: '活动管理',
  manageCourses: '课程管理',
  courseManageDetail: '管理课程',
  growth: '社群增长',
  myPromotion: '我的推广',
  contributions: '广场投稿',
  creationCodes: '创建码',
  redemption: '兑换权益',
  manageRedemptions: '兑换管理',
  refunds: '退款与申诉',
  merchant: '商户服务',
  finance: '财务记录',
  resources: '资源',
  orders: '订单与售后',
};

/**
 * A missing id and an empty one count as the same route.
 */
export const sameIOSRoute = (a: Route, b: Route): boolean =>
  a.screen === b.screen && (a.entityId ?? '') === (b.entityId ?? '');

export const isIOSRankingRoute = (route: Route): boolean => sameIOSRoute(route, iosRankingRoute);

/** A tab's own screen, with or without an id. Only the rankings are a scene above it. */
export const isIOSRootRoute = (route: Route): boolean => isIOSTab(route.screen) && !isIOSRankingRoute(route);

export const iosRouteTitle = (route: Route): string =>
  isIOSRankingRoute(route) ? '排行榜' : iosRouteTitles[route.screen];

/**
 * Screens that are neither tabs nor listed here fall to the account tab, as settings and orders
 * do.
 */
const tabs: Partial<Record<AppScreen, RootTab>> = {
  community: 'communities',
  createCommunity: 'communities',
  courses: 'communities',
  courseDetail: 'communities',
  courseLesson: 'communities',
  activities: 'communities',
  activityDetail: 'communities',
  manageActivities: 'publish',
  manageCourses: 'publish',
  postEdit: 'publish',
  postDetail: 'plaza',
  author: 'plaza',
  search: 'plaza',
  notificationSettings: 'notifications',
};

/** The tab in which a route from outside opens. */
export const iosDeepLinkTab = ({ screen }: Route): RootTab =>
  isIOSTab(screen) ? screen : (tabs[screen] ?? 'account');

/** The course's page, which lies below each of its lessons. */
export function iosCourseOfLesson({ screen, entityId = '' }: Route): Route | null {
  // 'C|L' gives course C and lesson L. With either half empty or missing there is no course page
  // to put below, and parts after the second are ignored.
  const [courseId, lessonId] = entityId.split('|');
  return screen === 'courseLesson' && courseId && lessonId
    ? { screen: 'courseDetail', entityId: courseId }
    : null;
}

/** The stack with which the app starts on a route, from the bottom up. */
export function iosInitialRouteChain(route: Route): Route[] {
  if (isIOSRootRoute(route)) return [route];
  const course = iosCourseOfLesson(route);
  // A lesson 'C|L' starts as communities, courseDetail 'C', courseLesson 'C|L'. The rankings start
  // above the plain communities screen, and settings above account, so going back has somewhere to
  // lead.
  return [{ screen: iosDeepLinkTab(route) }, ...(course ? [course] : []), route];
}

/** The id with which a course's page opens its purchase at once. */
export function iosCoursePurchaseEntry(courseId: string): string {
  // A bar in the id would make the entry unreadable: 'C|L|purchase' doesn't match the reader's
  // pattern, which allows no bar before the last one.
  if (!courseId || courseId.includes('|')) throw new Error('课程购买入口尚未确认');
  return `${courseId}|purchase`;
}

export function readIOSCourseDetailEntry(entityId: string): { courseId: string; purchaseRequested: boolean } {
  // Without a match the fallback is an empty list, so courseId is undefined and the whole text
  // passes as the course's id. 'C|purchase' gives 'C' and true, 'C|purchase|x' gives itself and
  // false.
  const [, courseId] = /^([^|]+)\|purchase$/.exec(entityId) ?? [];
  return { courseId: courseId ?? entityId, purchaseRequested: courseId !== undefined };
}
