import type { Route } from '../../navigation/routes';
import { loadScreen } from './LoadedScreen';
import { screenOfRoute } from './screenOfRoute';

/** Asks for the code that a route's first drawing needs, so that it's on its way while the bars are drawn. */
export function loadScreensOf(route: Route): void {
  const name = screenOfRoute(route);
  if (typeof name === 'string') void loadScreen(name);
  // A course's stack would ask for its page only once its own code is there.
  if (route.screen === 'courseDetail') void loadScreen('CourseDetailScreen');
  if (route.screen === 'courseLesson') void loadScreen('CourseLessonScreen');
}
