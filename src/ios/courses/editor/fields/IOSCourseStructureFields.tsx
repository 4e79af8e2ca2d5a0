import { type ReactNode, useRef } from 'react';
import { Text, View } from 'react-native';

import { createViewState } from '../../../../core/createViewState';
import { useScoped } from '../../../../core/currentness/useScoped';
import { moveItem } from '../../../../core/lists';
import { useViewState } from '../../../../core/useController';
import { LESSON_TYPES, lessonsOf, type LessonType } from '../../../../courses/authoring/managedCourse';
import { MAX_CHAPTERS, MAX_LESSONS_IN_CHAPTER } from '../../../../courses/authoring/payloadTypes';
import { useSteadyCallback } from '../../../../navigation/useSteadyCallback';
import { Button, ButtonRow, Card, Notice } from '../../../../ui/widgets';
import { LabelledField } from '../../../forms/LabelledField';
import { useTextStyles } from '../../../useTextStyles';
import {
  canRemoveChapter,
  canRemoveLesson,
  type CourseDraftChapter,
  type CourseDraftLesson,
  type EditedCourse,
  fixedChapter,
  fixedLesson,
  LESSON_WORDS,
  lockedChapterTitle,
  newArticle,
  newLesson,
} from '../model/courseDraft';
import {
  courseVideoDurationAuthorityEnabled,
  courseVideoDurationUnavailableMessage,
} from '../model/videoDurationGate';
import { type EditLessons, LessonFields } from './LessonFields';
import { OrderButtons } from './OrderButtons';

/** Which chapter and which lesson are open. */
export const createFolds = (chapters: CourseDraftChapter[]) =>
  createViewState<{ chapter: string | null; lesson: string | null }>({
    chapter: chapters[0]?.key ?? null,
    lesson: null,
  });

interface StructureProps {
  chapters: CourseDraftChapter[];
  courseStatus: string;
  disabled: boolean;
  /** Gets the whole list at every change. */
  onChange: (chapters: CourseDraftChapter[]) => void;
  renderMedia?: (lesson: CourseDraftLesson) => ReactNode;
  sourceCourse?: EditedCourse;
  /** For a form that leaves the screen for a while and comes back as it was. */
  folds?: ReturnType<typeof createFolds>;
}

/** The chapters and lessons of a course form, with one of each open at a time. */
export function IOSCourseStructureFields(props: StructureProps) {
  const { chapters, disabled, onChange, renderMedia, sourceCourse } = props;
  const course = { status: props.courseStatus };
  const { headline } = useTextStyles();
  const ownFolds = useScoped([], () => createFolds(chapters));
  const { folds = ownFolds } = props;
  const { chapter: openChapter, lesson: openLesson } = useViewState(folds);
  const setOpenChapter = (chapter: string | null) => folds.change({ chapter });
  const setOpenLesson = useSteadyCallback((lesson: string | null) => folds.change({ lesson }));
  const counter = useRef(0);
  const allLessons = lessonsOf(props);

  function newKey(): string {
    const key = `new-${++counter.current}`;
    return [...chapters, ...allLessons].some((item) => item.key === key) ? newKey() : key;
  }

  const setChapter = (chapter: CourseDraftChapter, fields: Partial<CourseDraftChapter>) =>
    onChange(chapters.map((one) => (one === chapter ? { ...one, ...fields } : one)));

  const editLessons: EditLessons = useSteadyCallback(({ key, type }, change) => {
    const isIt = (one: CourseDraftLesson) =>
      one.key === key && one.type === type && !fixedLesson(course, one);
    const chapter = chapters.find(({ lessons }) => lessons.some(isIt));
    if (disabled || !chapter) return;
    setChapter(chapter, { lessons: change(chapter.lessons, chapter.lessons.findIndex(isIt)) });
  });

  function addLesson(chapter: CourseDraftChapter, type: LessonType): void {
    const lesson = newLesson(newKey(), type);
    setChapter(chapter, { lessons: [...chapter.lessons, lesson] });
    setOpenLesson(lesson.key);
  }

  function addChapter(): void {
    const lesson = newArticle(newKey());
    const key = newKey();
    onChange([...chapters, { key, title: '新章节', lessons: [lesson] }]);
    setOpenChapter(key);
    setOpenLesson(lesson.key);
  }

  const canMoveChapter = (one?: CourseDraftChapter) => !disabled && !!one && !fixedChapter(course, one);
  const canMoveLesson = (one?: CourseDraftLesson) => !disabled && !!one && !fixedLesson(course, one);

  const inside = (chapter: CourseDraftChapter, position: number) => (
    <View style={chapter.key !== openChapter && hidden}>
      <LabelledField
        label="章节名称"
        maxLength={160}
        value={chapter.title}
        editable={!disabled && !lockedChapterTitle(course, chapter)}
        onChangeText={(title) => setChapter(chapter, { title })}
      />
      <OrderButtons
        noun="章节"
        up={canMoveChapter(chapter) && canMoveChapter(chapters[position - 1])}
        down={canMoveChapter(chapter) && canMoveChapter(chapters[position + 1])}
        remove={!disabled && canRemoveChapter(course, chapters, position)}
        onMove={(offset) => onChange(moveItem(chapters, position, offset))}
        onRemove={() => onChange(chapters.filter((one) => one !== chapter))}
      />
      {chapter.lessons.map((lesson, place, lessons) => (
        <LessonFields
          key={lesson.key}
          {...{ lesson, place, disabled, sourceCourse }}
          isFixed={fixedLesson(course, lesson)}
          isOpen={lesson.key === openLesson}
          media={lesson.key === openLesson && lesson.id ? renderMedia?.(lesson) : undefined}
          up={canMoveLesson(lessons[place - 1])}
          down={canMoveLesson(lessons[place + 1])}
          remove={!disabled && canRemoveLesson(course, chapter, place)}
          onOpen={setOpenLesson}
          onEdit={editLessons}
        />
      ))}
      <View style={apart}>
        <ButtonRow>
          {LESSON_TYPES.map((type) => (
            <Button
              key={type}
              title={`添加${LESSON_WORDS[type]}课时`}
              variant="light"
              disabled={disabled || chapter.lessons.length >= MAX_LESSONS_IN_CHAPTER}
              onPress={() => addLesson(chapter, type)}
            />
          ))}
        </ButtonRow>
      </View>
    </View>
  );

  return (
    <>
      {!courseVideoDurationAuthorityEnabled() && allLessons.some(({ type }) => type === 'video') && (
        <Notice>{courseVideoDurationUnavailableMessage}</Notice>
      )}
      {chapters.map((chapter, position) => {
        const isOpen = chapter.key === openChapter;
        // Taking an uploader away would cut off its transfer, so a closed chapter only hides it.
        const hasUploader = chapter.lessons.some(({ id, type }) => id === openLesson && type !== 'article');
        return (
          <Card key={chapter.key}>
            <Text role="heading" style={headline}>{`${position + 1}. ${chapter.title}`}</Text>
            <Button
              title={isOpen ? '收起章节' : '展开章节'}
              variant="light"
              onPress={() => setOpenChapter(isOpen ? null : chapter.key)}
            />
            {(isOpen || hasUploader) && inside(chapter, position)}
          </Card>
        );
      })}
      <Button title="添加章节" disabled={disabled || chapters.length >= MAX_CHAPTERS} onPress={addChapter} />
    </>
  );
}

const hidden = { display: 'none' } as const;
const apart = { marginTop: 12 };
