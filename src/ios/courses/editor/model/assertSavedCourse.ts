/*
 * Compares a course read back after a save with the request that was sent, and throws at the first
 * difference. The course's own fields come first, then the number of chapters, then chapters and
 * lessons by position. Positions can be compared because the saved course goes through
 * courseDraft, which sorts by sortOrder. The course from before the save serves only to tell which
 * publication states must have survived.
 */
import { ensure } from '../../../../core/ensure';
import { isSafeInteger } from '../../../../core/json';
import { lessonsOf } from '../../../../courses/authoring/managedCourse';
import { courseDraft, type CourseDraftLesson, type EditedCourse } from './courseDraft';
import type { CourseContentPayload } from './courseUpdate';
import type { lessonFields } from './lessonFields';

const SAME_FIELDS = [
  'title',
  'description',
  'category',
  'priceMinor',
  'plannedLessonCount',
  'validityDays',
  'coverUrl',
] as const;

/**
 * Compares moments, not text: 2026-12-01T18:00:00+08:00 and 2026-12-01T10:00:00.000Z give the same
 * number. Text that can't be parsed gives NaN, which equals nothing, so the check then fails.
 */
const instant = (time?: string | null) => (time ? Date.parse(time) : null);
/**
 * A field left out of the request and a blank one both count as null.
 */
const kept = (text?: string) => text?.trim() || null;

/**
 * A video's length isn't part of the request, so there is no sent value to compare it with.
 */
const isSavedAs = (sent: ReturnType<typeof lessonFields>, saved: CourseDraftLesson) =>
  (!sent.id || saved.id === sent.id) &&
  saved.title === sent.title.trim() &&
  saved.type === sent.type &&
  (sent.type === 'video'
    ? isSafeInteger(saved.durationSeconds, 0)
    : saved.durationSeconds === sent.durationSeconds) &&
  saved.preview === sent.preview &&
  saved.downloadAllowed === sent.downloadAllowed &&
  saved.contentUrl === kept(sent.contentUrl) &&
  saved.articleBody === kept(sent.articleBody);

/** Throws unless the course that was read back is what the request made of the one before it. */
export function assertSavedCourse(
  payload: CourseContentPayload,
  saved: EditedCourse,
  before: EditedCourse,
): void {
  const publishes = payload.status === 'published';
  // A draft save of a published course must leave it published. An omitted field and a saved null
  // count as equal.
  ensure(
    saved.status === (publishes || before.status === 'published' ? 'published' : 'draft') &&
      SAME_FIELDS.every((name) => (saved[name] ?? null) === (payload[name] ?? null)) &&
      instant(saved.deliveryDueAt) === instant(payload.deliveryDueAt),
    '课程保存目标状态未确认，请重新读取核对',
  );
  const chapters = courseDraft(saved);
  ensure(chapters.length === payload.chapters.length, '课程章节数量未确认');
  // A new lesson has no id and so isn't found here: it must come back unpublished unless the
  // request publishes.
  const wasPublished = new Set<unknown>(
    lessonsOf(before).flatMap(({ id, published }) => (published ? id : [])),
  );

  payload.chapters.forEach(({ id, title, lessons }, position) => {
    const chapter = chapters[position];
    ensure(
      chapter &&
        (!id || chapter.id === id) &&
        chapter.title === title.trim() &&
        chapter.lessons.length === lessons.length,
      '课程章节保存结果不匹配',
    );
    lessons.forEach((sent, place) => {
      const lesson = chapter.lessons[place];
      ensure(lesson && isSavedAs(sent, lesson), '课时保存目标状态未确认，请重新读取核对');
      ensure(
        lesson.published === (publishes || wasPublished.has(sent.id)),
        '课时发布状态未确认，请重新读取核对',
      );
    });
  });
}
