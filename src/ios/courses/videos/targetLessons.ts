import type { ManagedLesson } from '../../../courses/authoring/managedCourse';
import { takesVideo } from '../../../courses/videos/videoLessons';

type Lesson = Pick<ManagedLesson, 'id' | 'title' | 'type' | 'published' | 'contentUrl'>;

/** As much of a course as it takes to choose a lesson for a video. */
export interface CourseOutline {
  editVersion?: unknown;
  chapters: readonly { id: string; title: string; lessons: Lesson[] }[];
}

export interface TargetLesson {
  id: string;
  title: string;
  label: string;
}

/** The ids of the lessons that the files are meant for, by the files' fingerprints. */
export type BatchTargets = Readonly<Record<string, string>>;

/** A batch never replaces a video, as a binding may. */
export const isEmptyVideo = (lesson: Lesson): boolean => takesVideo(lesson) && !lesson.contentUrl;

function targetsIn(
  course: CourseOutline,
  fits: (lesson: Lesson) => boolean,
  numbered: boolean,
): TargetLesson[] {
  return course.chapters.flatMap((chapter) =>
    chapter.lessons.flatMap((lesson, index) => {
      const label = `${chapter.title} · ${numbered ? `${index + 1}. ` : ''}${lesson.title}`;
      return fits(lesson) ? [{ id: lesson.id, title: lesson.title, label }] : [];
    }),
  );
}

export const batchCandidates = (course: CourseOutline) => targetsIn(course, isEmptyVideo, true);
export const bindingTargets = (course: CourseOutline) => targetsIn(course, takesVideo, false);

/** The target of a file that has left the list doesn't count. */
export const isTakenByAnother = (
  files: readonly { fingerprint: string }[],
  targets: BatchTargets,
  fingerprint: string,
  lessonId: string,
): boolean =>
  files.some((file) => file.fingerprint !== fingerprint && targets[file.fingerprint] === lessonId);
