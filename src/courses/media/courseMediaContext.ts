import type { CourseFileKind } from './courseFileRules';

/** Whose file it is, and where in a course it belongs. */
export interface CourseMediaContext {
  accountId: string;
  token: string;
  communityId: string;
  courseId: string;
  /** Empty for a cover. */
  lessonId: string;
  kind: CourseFileKind;
}
