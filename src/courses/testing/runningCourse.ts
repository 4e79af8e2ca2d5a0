/*
 * Signs in and gathers what authoring tests need for one course: its ids, a request context that
 * stays current, and its lessons from all chapters in one list. `loadSaved` makes a new client
 * each time, so it reads the course independently of the client under test.
 */
import { apiRequest } from '../../core/api';
import { connectSandbox } from '../../core/testing/sandbox';
import { createCourseAuthorClient } from '../authoring/createCourseAuthorClient';

/** A published course with lessons of several kinds, and `lin`, who manages it. */
export async function runningCourse(title = '慢读一首诗') {
  const sandbox = connectSandbox();
  const course = sandbox.world.courses.titled(title);
  const identity = {
    accountId: sandbox.world.accounts.lin.id,
    token: await sandbox.signIn(),
    communityId: course.communityId,
    courseId: course.id,
  };
  const context = { ...identity, request: apiRequest, isCurrent: () => true };
  const lessons = course.chapters.flatMap((chapter) => chapter.lessons);
  return {
    ...sandbox,
    course,
    identity,
    context,
    lessonOf: (type: string) => lessons.find((lesson) => lesson.type === type)!,
    loadSaved: () => createCourseAuthorClient(context, course.communityId, course.id).load(),
  };
}
