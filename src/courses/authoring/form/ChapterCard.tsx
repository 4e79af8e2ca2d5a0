/*
 * Draws the top of one chapter and, separately, the buttons that add a lesson to it. Both change
 * nothing themselves: a press or a key becomes a function from draft to draft, built in
 * outlineChanges and handed to `edit` or `type`. The title goes through `type`, since keys may
 * come faster than the screen is redrawn, and the rest goes through `edit`.
 */
import { memo } from 'react';

import { STATUS_LABELS } from '../../../core/messages/statusLabels';
import { Button, ButtonRow, Card, Field } from '../../../ui/widgets';
import { useCourseCardStyles } from '../../manage/courseCardStyles';
import { LESSON_TYPES } from '../managedCourse';
import { askToRemove, type EditEntry } from './editEntry';
import { addLesson, moveChapter, removeChapter, renameChapter } from './outlineChanges';
import { type OutlinePlace, PlaceButtons } from './PlaceButtons';

/** The head of a chapter. Its lessons are rows of their own, since there may be a hundred. */
export const ChapterCard = memo(function ChapterCard({ title, ...place }: OutlinePlace & { title: string }) {
  const styles = useCourseCardStyles();
  // The place arrives as flat props, so `memo` can compare them one by one; as a single object
  // built anew for each drawing it would never compare equal.
  const { at, edit, type, disabled, published } = place;
  // `at` counts from 0 and the label from 1, so the chapter at 0 reads 第1章.
  const name = `第${at + 1}章`;
  return (
    <Card style={styles.belowButton}>
      <Field
        aria-label={`${name}标题`}
        placeholder={`${name}标题`}
        value={title}
        maxLength={160}
        editable={!disabled && !published}
        onChangeText={(text) => type(renameChapter(at, text))}
      />
      <PlaceButtons
        name={name}
        place={place}
        onMove={(step) => edit(moveChapter(at, step))}
        onRemove={() => edit(removeChapter(at), askToRemove('移除此章节'))}
      />
    </Card>
  );
});

interface AddLessonProps {
  chapter: number;
  disabled: boolean;
  edit: EditEntry;
}

/**
 * Takes just the chapter's position, not its lessons, so typing in a lesson gives it the same
 * props and leaves it undrawn.
 */
export const AddLessonButtons = memo(function AddLessonButtons({ chapter, disabled, edit }: AddLessonProps) {
  return (
    <ButtonRow>
      {LESSON_TYPES.map((type) => (
        <Button
          key={type}
          title={`第${chapter + 1}章添加${STATUS_LABELS.lessonType[type]}课时`}
          variant="light"
          disabled={disabled}
          onPress={() => edit(addLesson(chapter, type))}
        />
      ))}
    </ButtonRow>
  );
});
