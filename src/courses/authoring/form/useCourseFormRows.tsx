/*
 * Joins the author's state to the cards of the form. It makes the two ways to change the draft,
 * works out what each chapter and lesson may do, and answers a function that lists the rows. The
 * draft's generation travels with every change, so that `author.edit` can tell which draft the
 * change was meant for.
 */
import { Fragment, type ReactNode, useCallback, useMemo } from 'react';

import { useLatest } from '../../../navigation/useLatest';
import { Button } from '../../../ui/widgets';
import { publishedIds } from '../managedCourse';
import { MAX_CHAPTERS, MAX_LESSONS_IN_CHAPTER } from '../payloadTypes';
import { type CourseAuthorState, isLocked } from '../screen/courseAuthorState';
import type { CourseAuthorActions } from '../screen/createCourseAuthor';
import { AddLessonButtons, ChapterCard } from './ChapterCard';
import { courseFieldRows } from './courseFieldRows';
import type { EditEntry, TypeEntry } from './editEntry';
import { LessonCard } from './LessonCard';
import { addChapter, canMove } from './outlineChanges';

/** Answers what draws the editing form as the rows of a list. A key pressed in one card redraws no other. */
export function useCourseFormRows(state: CourseAuthorState, author: CourseAuthorActions): () => ReactNode {
  const { baseline, draft } = state;
  // Held in a ref, so `edit` stays the same function when the generation changes; otherwise every
  // memoised card would be redrawn after each key.
  const drawn = useLatest(state.generation);
  const edit = useCallback<EditEntry>(
    (change, ask) => {
      // Read before the question is asked. Read after the answer, it would be the newest
      // generation, and a change made meanwhile would go unnoticed.
      const generation = drawn.current;
      if (!ask) author.edit(generation, change);
      else void ask().then((yes) => yes && author.edit(generation, change));
    },
    [author, drawn],
  );
  // Takes the generation from the author at the moment of the key, not the drawn one, so a second
  // key that comes before the next drawing still counts.
  const type = useCallback<TypeEntry>(
    (change) => author.edit(author.getSnapshot().generation, change),
    [author],
  );
  // Goes by the saved course, not the draft, so editing can't alter what counts as published.
  const published = useMemo(() => (baseline ? publishedIds(baseline) : new Set()), [baseline]);
  const disabled = isLocked(state) || state.pending;

  // The object is new each time, but it is spread into props, where its numbers, flags and stable
  // functions compare equal.
  const placeIn = (all: { id?: string }[], at: number) => ({
    at,
    count: all.length,
    edit,
    type,
    disabled,
    published: published.has(all[at]?.id),
    movesUp: canMove(all, at, -1, published),
    movesDown: canMove(all, at, 1, published),
  });

  // Draws nothing until both the saved course and the draft are there. Entries without an id are
  // keyed by position. The add buttons stop at MAX_LESSONS_IN_CHAPTER and MAX_CHAPTERS.
  return () =>
    baseline &&
    draft && (
      <>
        {courseFieldRows({ baseline, draft, disabled, edit, type })}
        {draft.chapters.map(({ id, title, lessons }, chapter) => (
          <Fragment key={id ?? chapter}>
            <ChapterCard {...placeIn(draft.chapters, chapter)} title={title} />
            {lessons.map((lesson, at) => (
              <LessonCard
                key={lesson.id ?? at}
                {...placeIn(lessons, at)}
                chapter={chapter}
                lesson={lesson}
                baseline={baseline}
              />
            ))}
            <AddLessonButtons
              chapter={chapter}
              disabled={disabled || lessons.length >= MAX_LESSONS_IN_CHAPTER}
              edit={edit}
            />
          </Fragment>
        ))}
        <Button
          title="添加章节"
          variant="light"
          disabled={disabled || draft.chapters.length >= MAX_CHAPTERS}
          onPress={() => edit(addChapter)}
        />
      </>
    );
}
