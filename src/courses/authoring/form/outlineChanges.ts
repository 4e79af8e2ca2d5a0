/*
 * Turns what an author does to the outline into functions from one draft to the next, which the
 * caller hands to `edit` or `type`. Chapters and lessons are addressed by position, not id,
 * because new ones have no id yet. A change must therefore meet the outline its positions were
 * read from.
 */
import { changedAt, moveItem } from '../../../core/lists';
import {
  type CourseContentDraft,
  type LessonDraft,
  newChapterDraft,
  newLessonDraft,
} from '../courseContentDraft';
import { lessonsOf, type LessonType } from '../managedCourse';

type Draft = CourseContentDraft;
export type Step = -1 | 1;

/** Whether an entry has a neighbour on that side, and neither of the two is published. */
export function canMove(
  all: { id?: string }[],
  at: number,
  step: Step,
  published: ReadonlySet<unknown>,
): boolean {
  // At position 0 a step of -1 looks up `all[-1]`, which is undefined, so the first entry can't go
  // up. An unsaved entry has no id and doesn't count as published.
  return [all[at], all[at + step]].every((entry) => entry !== undefined && !published.has(entry.id));
}

/**
 * Where no chapter stands at `at`, `change` still gets an empty list instead of failing.
 */
const withLessons = (draft: Draft, at: number, change: (lessons: LessonDraft[]) => LessonDraft[]): Draft => ({
  ...draft,
  chapters: changedAt(draft.chapters, at, { lessons: change(draft.chapters[at]?.lessons ?? []) }),
});

/** The plan grows with the outline, and never shrinks with it. */
const planned = (draft: Draft): Draft => ({
  ...draft,
  plannedLessonCount: String(Math.max(Number(draft.plannedLessonCount) || 1, lessonsOf(draft).length)),
});

export const addChapter = (draft: Draft) =>
  planned({ ...draft, chapters: [...draft.chapters, newChapterDraft()] });

export const renameChapter = (at: number, title: string) => (draft: Draft) => ({
  ...draft,
  chapters: changedAt(draft.chapters, at, { title }),
});

/**
 * Doesn't ask `canMove` itself; the disabled buttons keep a forbidden move from getting here.
 */
export const moveChapter = (at: number, step: Step) => (draft: Draft) => ({
  ...draft,
  chapters: moveItem(draft.chapters, at, step),
});

/**
 * `null` instead of fields takes the entry out. The planned count is left as it was.
 */
export const removeChapter = (at: number) => (draft: Draft) => ({
  ...draft,
  chapters: changedAt(draft.chapters, at, null),
});

/**
 * The plan is worked out after the lesson is in. With three lessons and a plan of '3', a fourth
 * makes it '4', while '10' stays '10'. An empty or unreadable plan counts as 1.
 */
export const addLesson = (chapter: number, type: LessonType) => (draft: Draft) =>
  planned(withLessons(draft, chapter, (lessons) => [...lessons, newLessonDraft(type)]));

export const changeLesson = (chapter: number, at: number, fields: Partial<LessonDraft>) => (draft: Draft) =>
  withLessons(draft, chapter, (lessons) => changedAt(lessons, at, fields));

export const moveLesson = (chapter: number, at: number, step: Step) => (draft: Draft) =>
  withLessons(draft, chapter, (lessons) => moveItem(lessons, at, step));

export const removeLesson = (chapter: number, at: number) => (draft: Draft) =>
  withLessons(draft, chapter, (lessons) => changedAt(lessons, at, null));

/** What becomes of a lesson that gets another type. */
export const retyped = ({ durationSeconds }: LessonDraft, type: LessonType): Partial<LessonDraft> => ({
  type,
  contentUrl: '',
  articleBody: '',
  durationSeconds: type === 'video' ? '' : durationSeconds || '0',
});
