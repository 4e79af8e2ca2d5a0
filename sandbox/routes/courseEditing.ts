/*
 * Saves an author's changes to a course and publishes it. A save checks the whole body, has
 * chaptersFrom merge it with what the existing lessons already hold, and writes the result onto
 * the same course object before courseContentSaved goes out. Publication, whether by a save or by
 * submitting a free course, first needs requireFilled to pass and then goes through publish.
 */
import { randomUUID } from 'node:crypto';

import { isDateTime } from '../../src/core/dateTime';
import { type Checked, is } from '../../src/core/shape';
import { isEditableCourseStatus, LESSON_TYPES, lessonsOf } from '../../src/courses/authoring/managedCourse';
import { createEvent } from '../events';
import { refuse, routes } from '../route';
import { type Chapter, type Course, type Lesson, managedCourseView, touchCourse } from '../world/courses';
import { managedCourse } from './managedCourses';

/** An author has saved a course's content. A video that is new to its lesson has no duration yet. */
export const courseContentSaved = createEvent<Course>();

const optionalText = is.optional(is.string);

/**
 * The content fields are optional here so that unfinished lessons can be saved; requireFilled
 * insists on them at publication.
 */
const sentLesson = is.record({
  id: optionalText,
  title: is.text(1, 160),
  type: is.oneOf(LESSON_TYPES),
  durationSeconds: is.optional(is.integer(0, 86_400)),
  preview: is.boolean,
  downloadAllowed: is.boolean,
  contentUrl: optionalText,
  articleBody: optionalText,
});

const sentChapter = is.record({
  id: optionalText,
  title: is.text(1, 160),
  lessons: is.list(sentLesson, 1, 100),
});

/**
 * At most 50 chapters of 100 lessons each make 5000 lessons, which is also the upper limit of
 * plannedLessonCount.
 */
const content = is.record({
  title: is.text(2, 160),
  description: is.text(1, 10_000),
  category: is.text(1, 80),
  priceMinor: is.integer(0, 100_000_000),
  coverUrl: optionalText,
  validityDays: is.optional(is.integer(1, 3650)),
  deliveryDueAt: is.optional(isDateTime),
  plannedLessonCount: is.integer(1, 5000),
  chapters: is.list(sentChapter, 0, 50),
});

/**
 * Old lessons are looked up across the whole course, so one that moves to another chapter under
 * its id keeps its published flag and video length. The course itself isn't changed here.
 */
function chaptersFrom(sent: Checked<typeof sentChapter>[], course: Course): Chapter[] {
  const before = new Map(lessonsOf(course).map((lesson) => [lesson.id, lesson]));

  function lessonFrom(lesson: Checked<typeof sentLesson>, chapterId: string, sortOrder: number): Lesson {
    const { id = randomUUID(), durationSeconds = 0, contentUrl = null, articleBody = null } = lesson;
    const old = before.get(id);
    // A video's length is never taken from the request. If 90 seconds are stored and 10 are sent
    // with the same contentUrl, 90 stays; with a new contentUrl it becomes 0.
    const videoSeconds = old?.type === 'video' && old.contentUrl === contentUrl ? old.durationSeconds : 0;
    // The spread comes first so that the cleaned and carried-over values win. An article body of
    // spaces only becomes null, which requireFilled counts as missing, and a new lesson starts
    // unpublished.
    return {
      ...lesson,
      id,
      title: lesson.title.trim(),
      chapterId,
      sortOrder,
      contentUrl,
      articleBody: articleBody?.trim() || null,
      durationSeconds: lesson.type === 'video' ? videoSeconds : durationSeconds,
      published: old?.published ?? false,
    };
  }

  return sent.map(({ id = randomUUID(), title, lessons }, sortOrder) => ({
    id,
    title: title.trim(),
    sortOrder,
    lessons: lessons.map((lesson, place) => lessonFrom(lesson, id, place)),
  }));
}

const wrongStatus = () => refuse(409, 'COURSE_STATUS_CONFLICT', '当前课程状态不允许此操作');

/**
 * Takes anything with chapters, so a save can be checked before it touches the course. The length
 * test is needed because every() is true for an empty list.
 */
function requireFilled(course: Pick<Course, 'chapters'>): void {
  const lessons = lessonsOf(course);
  const isFilled = (lesson: Lesson) => (lesson.type === 'article' ? lesson.articleBody : lesson.contentUrl);
  if (lessons.length === 0 || !lessons.every(isFilled))
    throw refuse(400, 'VALIDATION_ERROR', '课时内容不完整');
}

/**
 * Puts a course on sale only when it wasn't published before. Saving a published course that was
 * taken off sale leaves it off sale.
 */
function publish(course: Course): void {
  if (course.status !== 'published') course.saleStatus = 'on_sale';
  course.status = 'published';
  for (const lesson of lessonsOf(course)) lesson.published = true;
}

/** An author's changes to a course, and its publication. */
export const courseEditingRoutes = routes({
  // A save replaces everything: what it doesn't name is gone. The iOS editor also publishes with it.
  'PATCH /courses/{id}'({ account, params, body }, world) {
    const course = managedCourse(world, params.id, account);
    const { chapters, ...fields } = content.require(body, () =>
      refuse(400, 'VALIDATION_ERROR', '课程内容无效'),
    );
    if (!isEditableCourseStatus(course.status)) throw wrongStatus();
    // The check applies only if the client sends a version; without one the save goes ahead.
    if (body.expectedEditVersion && body.expectedEditVersion !== managedCourseView(course).editVersion) {
      throw refuse(409, 'COURSE_EDIT_CONFLICT', '课程已被修改');
    }
    // Built apart from the course, so that a refusal by requireFilled leaves the stored content
    // untouched.
    const saved = { ...fields, chapters: chaptersFrom(chapters, course) };
    if (body.status === 'published') requireFilled(saved);
    // The nulls clear the optional fields that the save leaves out; Object.assign alone would keep
    // their old values.
    Object.assign(course, { coverUrl: null, validityDays: null, deliveryDueAt: null }, saved);
    if (body.status === 'published') publish(course);
    // Reached with this status only when the save didn't publish, since publish has replaced it
    // otherwise.
    if (course.status === 'rejected') course.status = 'draft';
    touchCourse(course, world);
    // Sent once the course is complete and touched, so listeners see its final content.
    courseContentSaved.emit(course, world);
    return managedCourseView(course);
  },

  // A free course needs no review.
  'POST /courses/{id}/review/submit'({ account, params }, world) {
    const course = managedCourse(world, params.id, account);
    // Anything with a price is refused here, as is a course that is already published.
    if (!['draft', 'rejected'].includes(course.status) || course.priceMinor !== 0) throw wrongStatus();
    requireFilled(course);
    publish(course);
    touchCourse(course, world);
    return managedCourseView(course);
  },
});
