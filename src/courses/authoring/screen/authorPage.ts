import type { CourseAuthorScope, CourseAuthorState } from './courseAuthorState';
import type { CourseAuthorActions } from './createCourseAuthor';

/** What each section of the author's screen is drawn from. */
export interface AuthorPage {
  scope: CourseAuthorScope;
  state: CourseAuthorState;
  author: CourseAuthorActions;
}
