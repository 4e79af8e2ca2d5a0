/*
 * Fetches the preview grant of one lesson and returns it only if the course still equals the saved
 * one before and after the request. The reply is checked against that same saved course, so grant
 * and lesson belong together. Loads of one client share a counter, which makes a later load
 * outdate the earlier ones.
 */
import { nativeEntityId } from '../../core/ids';
import { type NonpaymentScope, scopedNonpaymentRequest } from '../../core/request/scopedRequest';
import { createCourseAuthorClient } from '../authoring/createCourseAuthorClient';
import type { ManagedCourse } from '../authoring/managedCourse';
import {
  type AuthorPreviewGrant,
  hasExpired,
  readCourseAuthorPreview,
  requireSavedLesson,
  unconfirmedPreview,
} from './authorPreviewGrant';

/** Two reads of a course agree on a lesson when this text is the same. */
function stamp(course: ManagedCourse, lessonId: string): string {
  // A change outside the lesson, such as a new course description, shows here only through
  // updatedAt or editVersion.
  const { id, communityId, updatedAt, editVersion } = course;
  return JSON.stringify({
    id,
    communityId,
    updatedAt,
    editVersion,
    lesson: requireSavedLesson(course, lessonId),
  });
}

/** Asks for a lesson's grant between two reads of the course, which must both equal the saved one. */
export function createCourseAuthorPreviewClient(
  context: NonpaymentScope,
  communityId: string,
  baseline: ManagedCourse,
) {
  const courseId = nativeEntityId(baseline.id);
  let loads = 0;

  async function load(lessonId: string, signal?: AbortSignal): Promise<AuthorPreviewGrant> {
    const own = ++loads;
    // With two loads started together, own is 1 and 2 while loads is 2, so only the second is
    // still current.
    const scope = { ...context, isCurrent: () => context.isCurrent() && own === loads && !signal?.aborted };
    const author = createCourseAuthorClient(scope, communityId, courseId);
    const send = scopedNonpaymentRequest(scope);
    nativeEntityId(lessonId);
    if (baseline.communityId !== communityId) throw unconfirmedPreview();
    const saved = stamp(baseline, lessonId);
    async function requireUnchanged(): Promise<void> {
      if (stamp(await author.load(), lessonId) !== saved) throw unconfirmedPreview();
    }

    await requireUnchanged();
    const reply = await send(`/courses/${courseId}/lessons/${lessonId}/author-preview`, { signal });
    const grant = readCourseAuthorPreview(reply, baseline, lessonId);
    await requireUnchanged();
    // The grant was valid when it was read, but the second read of the course takes time in which
    // it may expire.
    if (hasExpired(grant) || signal?.aborted) throw unconfirmedPreview();
    return grant;
  }

  return { load };
}
