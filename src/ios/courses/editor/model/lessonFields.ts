/*
 * Shapes chapters and lessons for a request and holds the basic checks that creating and updating
 * a course share. The checks return a boolean, so each caller throws its own message.
 */
import { isSafeInteger } from '../../../../core/json';
import { MAX_LESSONS_IN_CHAPTER } from '../../../../courses/authoring/payloadTypes';
import type { CourseDraftChapter, CourseDraftLesson } from './courseDraft';
import { isTyped } from './courseMetadata';

// Stored requests are recognised by their JSON text, so the order of these fields must never change.

export const lessonFields = (lesson: CourseDraftLesson) => ({
  ...(lesson.id ? { id: lesson.id } : null),
  title: lesson.title,
  type: lesson.type,
  ...(lesson.type === 'video' ? null : { durationSeconds: lesson.durationSeconds }),
  preview: lesson.preview,
  ...(lesson.contentUrl === null ? null : { contentUrl: lesson.contentUrl }),
  ...(lesson.articleBody === null ? null : { articleBody: lesson.articleBody }),
  downloadAllowed: lesson.downloadAllowed,
});

export const chapterFields = ({ id, title, lessons }: CourseDraftChapter) => ({
  ...(id ? { id } : null),
  title,
  lessons: lessons.map(lessonFields),
});

/**
 * The title is measured as typed, outer spaces included, and a chapter without lessons fails.
 */
export const isWholeChapter = ({ title, lessons }: CourseDraftChapter): boolean =>
  isTyped(title, 160) && isSafeInteger(lessons.length, 1, MAX_LESSONS_IN_CHAPTER);

/**
 * A video passes with any length, because lessonFields doesn't send it. For the others 0 to 86,400
 * seconds, a full day, is accepted.
 */
export const hasTitleAndDuration = ({ title, type, durationSeconds }: CourseDraftLesson): boolean =>
  isTyped(title, 160) && (type === 'video' || isSafeInteger(durationSeconds, 0, 86_400));

/**
 * An article with a null or blank body fails; other types pass whatever their body is.
 */
export const hasItsBody = ({ type, articleBody }: CourseDraftLesson): boolean =>
  type !== 'article' || isTyped(articleBody, 100_000);
