import type { CourseContentPayload, LessonPayload } from './payloadTypes';

/** Whether the server holds what was sent. `sent` may lack the ids of what the server has only just created. */
export function samePayload(held: CourseContentPayload, sent: CourseContentPayload): boolean {
  return courseText(held) === courseText(sent) && sameChapters(held, sent);
}

export function sameChapters(held: CourseContentPayload, sent: CourseContentPayload): boolean {
  return sameEntries(
    held.chapters,
    sent.chapters,
    (a, b) => a.title === b.title && sameEntries(a.lessons, b.lessons, sameLesson),
  );
}

function sameEntries<T extends { id?: string }>(
  held: T[],
  sent: T[],
  isSame: (a: T, b: T) => boolean,
): boolean {
  return (
    held.length === sent.length &&
    held.every((entry, at) => {
      const other = sent[at];
      return other !== undefined && (!other.id || other.id === entry.id) && isSame(entry, other);
    })
  );
}

// Payloads are built in one order of fields, so their JSON texts can be compared.
const courseText = (payload: CourseContentPayload) =>
  JSON.stringify({ ...payload, expectedEditVersion: undefined, chapters: undefined });

const lessonText = (lesson: LessonPayload) =>
  JSON.stringify({
    ...lesson,
    id: undefined,
    ...(lesson.type === 'video' && { durationSeconds: undefined }),
  });

const sameLesson = (a: LessonPayload, b: LessonPayload) => lessonText(a) === lessonText(b);
