/*
 * Holds the limits and shapes that the course records on the phone share. They check structure and
 * leave the meaning of the texts to their callers, so a price or a date can be any string here.
 * The length limit counts string characters, not bytes.
 */
import { areDistinct } from '../../../../core/areDistinct';
import { is, type Shape } from '../../../../core/shape';
import { LESSON_TYPES, lessonsOf } from '../../../../courses/authoring/managedCourse';
import { MAX_CHAPTERS, MAX_LESSONS_IN_CHAPTER } from '../../../../courses/authoring/payloadTypes';
import type { CourseDraftLesson } from '../model/courseDraft';

// What the phone's three kinds of course record have in common.

export const MAX_RECORD_LENGTH = 500_000;

const isFiniteNumber = (value: unknown): value is number => Number.isFinite(value);
const key = is.text(1, Infinity);

/**
 * Every field is text, numbers and dates included, as the author typed them. The caller supplies
 * the shape of that text.
 */
export const metadataOf = (text: Shape<string>) =>
  is.record({
    title: text,
    description: text,
    category: text,
    price: text,
    validityDays: text,
    plannedLessonCount: text,
    deliveryDueAt: text,
    coverUrl: text,
  });

export const draftLesson = is.record({
  key,
  id: is.optional(is.string),
  title: is.string,
  type: is.oneOf(LESSON_TYPES),
  durationSeconds: isFiniteNumber,
  preview: is.boolean,
  published: is.boolean,
  sortOrder: is.readBy((order) => (isFiniteNumber(order) ? order : 0)),
  articleBody: is.nullable(is.string),
  contentUrl: is.nullable(is.string),
  downloadAllowed: is.boolean,
});

/**
 * Keys must differ across chapters and lessons together: a lesson with the key `h1` inside a
 * chapter `h1` makes the whole list invalid.
 */
export const draftChapters = is
  .list(
    is.record({
      key,
      id: is.optional(is.string),
      title: is.string,
      lessons: is.list(draftLesson, 0, MAX_LESSONS_IN_CHAPTER),
    }),
    0,
    MAX_CHAPTERS,
  )
  .where((chapters) => areDistinct([...chapters, ...lessonsOf({ chapters })].map((item) => item.key)));

/** A lesson of a course that doesn't exist yet. */
export const isUnsavedLesson = ({ id, published, contentUrl }: CourseDraftLesson): boolean =>
  !id && !published && contentUrl === null;
