/*
 * Fetches a course for management and accepts the reply only if it names the course and community
 * that were asked for.
 */
import { apiRequest } from '../../../core/api';
import { ensure } from '../../../core/ensure';
import { recordOf } from '../../../core/json';
import type { ApiRequestOptions } from '../../../core/request/apiClient';
import type { ManagedCourse } from '../../../courses/authoring/managedCourse';
import { readManagedCourse } from '../../../courses/authoring/readManagedCourse';
import type { CourseWriteContext } from '../../uploads/verifyCourseWrite';

export type CourseContext = Required<CourseWriteContext>;

/**
 * Encoding keeps an id with a slash or question mark within one path segment.
 */
export const coursePath = (courseId: string) => `/courses/${encodeURIComponent(courseId)}`;

/** `mismatch` is the sentence for a reply about another course. */
export function courseIn(
  reply: unknown,
  { communityId, courseId }: CourseContext,
  mismatch: string,
): ManagedCourse {
  // The ids are compared before the full read, so a reply about another course fails with the
  // caller's sentence and not with a complaint about its contents.
  const named = recordOf(reply);
  ensure(named.id === courseId && named.communityId === communityId, mismatch);
  return readManagedCourse(reply, communityId, courseId);
}

export async function readCourse(context: CourseContext, options: ApiRequestOptions, mismatch: string) {
  // The retryCount of 0 comes after the caller's options and so overrides theirs.
  const path = `${coursePath(context.courseId)}/manage`;
  return courseIn(await apiRequest(path, { ...options, retryCount: 0 }, context.token), context, mismatch);
}
