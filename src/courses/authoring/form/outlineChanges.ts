import {
  type ChapterDraft,
  type CourseContentDraft,
  type LessonDraft,
  newChapterDraft,
  newLessonDraft,
} from '../courseContentDraft';
import { lessonsOf, type LessonType } from '../managedCourse';

// Each change leaves the chapters and lessons that it doesn't touch as the same objects: their rows aren't redrawn.

type Draft = CourseContentDraft;
export type Step = -1 | 1;

const changedAt = <T>(all: T[], at: number, change: (entry: T) => T) =>
  all.map((entry, index) => (index === at ? change(entry) : entry));

const withoutAt = <T>(all: T[], at: number) => all.filter((_, index) => index !== at);

/** Whether an entry has a neighbour on that side, and neither of the two is published. */
export function canMove(
  all: { id?: string }[],
  at: number,
  step: Step,
  published: ReadonlySet<unknown>,
): boolean {
  return [all[at], all[at + step]].every((entry) => entry !== undefined && !published.has(entry.id));
}

function swapped<T>(all: T[], at: number, step: Step): T[] {
  const [own, other] = [all[at], all[at + step]];
  if (!own || !other) return all;
  return changedAt(
    changedAt(all, at, () => other),
    at + step,
    () => own,
  );
}

const withChapter = (draft: Draft, at: number, change: (chapter: ChapterDraft) => ChapterDraft): Draft => ({
  ...draft,
  chapters: changedAt(draft.chapters, at, change),
});

const withLessons = (draft: Draft, chapter: number, change: (lessons: LessonDraft[]) => LessonDraft[]) =>
  withChapter(draft, chapter, (own) => ({ ...own, lessons: change(own.lessons) }));

/** The plan grows with the outline, and never shrinks with it. */
const planned = (draft: Draft): Draft => ({
  ...draft,
  plannedLessonCount: String(Math.max(Number(draft.plannedLessonCount) || 1, lessonsOf(draft).length)),
});

export const addChapter = (draft: Draft) =>
  planned({ ...draft, chapters: [...draft.chapters, newChapterDraft()] });

export const renameChapter = (at: number, title: string) => (draft: Draft) =>
  withChapter(draft, at, (chapter) => ({ ...chapter, title }));

export const moveChapter = (at: number, step: Step) => (draft: Draft) => ({
  ...draft,
  chapters: swapped(draft.chapters, at, step),
});

export const removeChapter = (at: number) => (draft: Draft) => ({
  ...draft,
  chapters: withoutAt(draft.chapters, at),
});

export const addLesson = (chapter: number, type: LessonType) => (draft: Draft) =>
  planned(withLessons(draft, chapter, (lessons) => [...lessons, newLessonDraft(type)]));

export const changeLesson = (chapter: number, at: number, fields: Partial<LessonDraft>) => (draft: Draft) =>
  withLessons(draft, chapter, (lessons) => changedAt(lessons, at, (lesson) => ({ ...lesson, ...fields })));

export const moveLesson = (chapter: number, at: number, step: Step) => (draft: Draft) =>
  withLessons(draft, chapter, (lessons) => swapped(lessons, at, step));

export const removeLesson = (chapter: number, at: number) => (draft: Draft) =>
  withLessons(draft, chapter, (lessons) => withoutAt(lessons, at));

/** What becomes of a lesson that gets another type. */
export const retyped = ({ durationSeconds }: LessonDraft, type: LessonType): Partial<LessonDraft> => ({
  type,
  contentUrl: '',
  articleBody: '',
  durationSeconds: type === 'video' ? '' : durationSeconds || '0',
});
