/*
 * Builds the upload context for a file of the given kind, using the first lesson of the first
 * course in the reading community.
 */
import type { Sandbox } from '../../../sandbox/sandbox';
import type { CourseFileKind } from '../media/courseFileRules';

export const FILE_NAMES = { cover: '封面.png', video: '第一课.mp4', audio: '朗读.mp3', file: '讲义.pdf' };

/** A slot in a course that `lin` manages. */
export function uploadScene({ world }: Sandbox, token: string, kind: CourseFileKind) {
  const course = world.courses.of(world.communities.reading.id)[0]!;
  const lesson = course.chapters[0]!.lessons[0]!;
  // A cover belongs to the course itself, so no lesson is named for it.
  const lessonId = kind === 'cover' ? '' : lesson.id;
  const { id: courseId, communityId } = course;
  return {
    course,
    lesson,
    context: { accountId: world.accounts.lin.id, token, communityId, courseId, lessonId, kind },
  };
}
