import { UserInputError } from '../../core/messages/inputErrors';
import { type CourseLesson, readCourse, readCourseDirectory } from '../course';
import { readOwnedCourseEntitlement } from '../entitlement/ownedEntitlement';

export interface OpenedLesson extends CourseLesson {
  courseTitle: string;
  isLocked: boolean;
}

export interface LessonPlace {
  accountId: string;
  courseId: string;
  lessonId: string;
}

/** Looks a lesson up in its course, and whether the member may study it. */
export async function findLesson(
  { accountId, courseId, lessonId }: LessonPlace,
  read: (path: string) => Promise<unknown>,
): Promise<OpenedLesson> {
  // Most lessons need both, so one doesn't wait for the other. Where the lesson is open, this may fail.
  const courses = read('/me/courses');
  courses.catch(() => {});
  const course = readCourse(await read(`/courses/${courseId}`), courseId);
  const lessons = readCourseDirectory(course)?.flatMap((chapter) => chapter.lessons);
  const lesson = lessons?.find(({ id }) => id === lessonId);
  if (!lesson) throw new UserInputError('暂时找不到这项内容，请返回后刷新查看');
  const isOpen = lesson.preview || course.ownerUserId === accountId;
  const isLocked = !isOpen && readOwnedCourseEntitlement(await courses, courseId) === null;
  return { ...lesson, courseTitle: course.title, isLocked };
}
