/*
 * Draws one lesson of the outline as a card: its type, title, content or a notice about its file,
 * duration, permissions and place buttons. The card holds no state of its own. What it shows comes
 * from the `lesson` prop, and what the author does goes back as a change of the lesson at
 * `chapter` and `at`, by `type` for text and by `edit` for presses.
 */
import { memo } from 'react';
import { Text, type TextInputProps } from 'react-native';

import { isConfirmed } from '../../../core/isConfirmed';
import { STATUS_LABELS } from '../../../core/messages/statusLabels';
import { Button, ButtonRow, Card, ChoiceRow, Field, Notice } from '../../../ui/widgets';
import { useCourseCardStyles } from '../../manage/courseCardStyles';
import type { LessonDraft } from '../courseContentDraft';
import { LESSON_TYPES, type LessonType, type ManagedCourse } from '../managedCourse';
import { savedAndroidVideoDuration } from '../videoDurationContract';
import { askToRemove } from './editEntry';
import { changeLesson, moveLesson, removeLesson, retyped } from './outlineChanges';
import { type OutlinePlace, PlaceButtons } from './PlaceButtons';

interface LessonCardProps extends OutlinePlace {
  chapter: number;
  lesson: LessonDraft;
  baseline: ManagedCourse;
}

const LABELS = STATUS_LABELS.lessonType;

/**
 * Passed to `edit` uncalled, so the question appears when `edit` runs it and the change waits for
 * the answer.
 */
const askToRetype = () =>
  isConfirmed(
    '更改课时类型',
    '将清除本次编辑中的正文与课件选择，不删除已上传的文件；保存后生效。',
    { text: '更改类型' },
    '保留原类型',
  );

export const LessonCard = memo(function LessonCard({ chapter, lesson, baseline, ...place }: LessonCardProps) {
  const styles = useCourseCardStyles();
  const { at, published, edit } = place;
  // A published lesson locks its fields, type and permissions here. PlaceButtons still gets the
  // unmerged `place`, because it weighs `published` itself.
  const disabled = place.disabled || published;
  const name = `第${chapter + 1}章第${at + 1}节`;

  function chooseType(type: LessonType): void {
    // Choosing the current type again must stop here, since `retyped` would empty the body and the
    // file of a lesson that keeps its type.
    if (type === lesson.type) return;
    // Only a file or a body is worth a question. An article with an empty body and no file changes
    // type at once; one with a single character in its body asks first.
    const hasContent = lesson.contentUrl !== '' || lesson.articleBody !== '';
    edit(changeLesson(chapter, at, retyped(lesson, type)), hasContent ? askToRetype : undefined);
  }

  // A plain function that answers an element, not a component: a component defined inside the card
  // would be a new one at each drawing, and its input would be mounted again and lose focus at
  // every key. For chapter 0 and lesson 1 the title is labelled 第1章第2节标题.
  const field = (key: 'title' | 'articleBody' | 'durationSeconds', label: string, input: TextInputProps) => (
    <Field
      {...input}
      aria-label={name + label}
      placeholder={name + label}
      value={lesson[key]}
      editable={!disabled}
      onChangeText={(text) => place.type(changeLesson(chapter, at, { [key]: text }))}
    />
  );

  // The new value is the opposite of what the card showed when it was drawn, so the press does
  // what its title led the author to expect.
  const permission = (key: 'preview' | 'downloadAllowed', label: string) => (
    <Button
      title={`${name}：${lesson[key] ? '已允许' : '不允许'}${label}`}
      variant="light"
      disabled={disabled}
      onPress={() => edit(changeLesson(chapter, at, { [key]: !lesson[key] }))}
    />
  );

  // A video's duration is shown as text from this value and gets no input, unlike the duration of
  // the other types, which is typed into the draft.
  const duration = savedAndroidVideoDuration(lesson, baseline);
  return (
    <Card style={styles.lines}>
      <Text style={styles.title}>{LABELS[lesson.type] + (published ? ' · 已发布，不能改写' : '')}</Text>
      {!published && (
        <ChoiceRow
          role="radio"
          choices={LESSON_TYPES.map((value) => ({
            value,
            label: LABELS[value],
            spokenLabel: `${name}类型：${LABELS[value]}`,
          }))}
          selected={lesson.type}
          disabled={disabled}
          onSelect={chooseType}
        />
      )}
      {field('title', '标题', { maxLength: 160 })}
      {lesson.type === 'article' ? (
        field('articleBody', '正文', { multiline: true, maxLength: 100_000 })
      ) : (
        <Notice>
          {lesson.contentUrl
            ? '已有私有课件；未发布课时可在下方更换。'
            : '先保存课时，再在下方上传并关联课件。'}
        </Notice>
      )}
      {lesson.type === 'video' ? (
        <Text aria-label={`${name}视频时长`} accessibilityValue={{ text: duration }} style={styles.line}>
          视频时长：{duration}
        </Text>
      ) : (
        field('durationSeconds', '时长秒数', { keyboardType: 'number-pad' })
      )}
      <ButtonRow>
        {permission('preview', '试看')}
        {permission('downloadAllowed', '下载')}
      </ButtonRow>
      <PlaceButtons
        name={name}
        place={place}
        onMove={(step) => edit(moveLesson(chapter, at, step))}
        onRemove={() => edit(removeLesson(chapter, at), askToRemove('移除此课时'))}
      />
    </Card>
  );
});
