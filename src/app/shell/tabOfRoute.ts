import { type AppScreen, isRootTab, type RootTab, type Route } from '../../navigation/routes';

const tabs: Partial<Record<AppScreen, RootTab>> = {
  createCommunity: 'communities',
  community: 'communities',
  activities: 'communities',
  courses: 'communities',
  courseDetail: 'communities',
  courseLesson: 'communities',
  postDetail: 'plaza',
  author: 'plaza',
  search: 'plaza',
  notificationSettings: 'notifications',
  manageActivities: 'publish',
  manageCourses: 'publish',
};

/** The tab that a route belongs to when the user didn't come to it from one. */
export function tabOfRoute({ screen }: Route): RootTab {
  return isRootTab(screen) ? screen : (tabs[screen] ?? 'account');
}
