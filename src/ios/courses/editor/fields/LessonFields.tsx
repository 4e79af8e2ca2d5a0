import { memo, type ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { changedAt, moveItem } from '../../../../core/lists';
import { useIOSDesign } from '../../../../ui/ios/design';
import { Button } from '../../../../ui/widgets';
import { LabelledField } from '../../../forms/LabelledField';
import { useTextStyles } from '../../../useTextStyles';
import type { CourseDraftLesson, EditedCourse } from '../model/courseDraft';
import { authorVideoDurationLabel } from '../model/videoDurationGate';
import { type Freedom, OrderButtons } from './OrderButtons';

/** Changes the lessons of the chapter that holds this one, as they are by now. */
export type EditLessons = (
  lesson: CourseDraftLesson,
  change: (lessons: CourseDraftLesson[], place: number) => CourseDraftLesson[],
) => void;

interface LessonProps extends Freedom {
  lesson: CourseDraftLesson;
  place: number;
  isFixed: boolean;
  isOpen: boolean;
  disabled: boolean;
  /** The uploader of a saved media lesson. */
  media?: ReactNode;
  sourceCourse?: EditedCourse;
  onOpen: (key: string | null) => void;
  onEdit: EditLessons;
}

export const LessonFields = memo(function LessonFields(props: LessonProps) {
  const { lesson, place, isFixed, isOpen, disabled, media, sourceCourse, onOpen, onEdit, ...freedom } = props;
  const { callout, footnote } = useTextStyles();
  const { separator } = useIOSDesign().theme.colors;
  const { type } = lesson;
  const noun = type === 'article' ? '图文课时' : '媒体课时';
  const set = (fields: Partial<CourseDraftLesson> | null) =>
    onEdit(lesson, (lessons, at) => changedAt(lessons, at, fields));
  const button = (title: string, onPress: () => void) => (
    <Button variant="light" {...{ title, disabled, onPress }} />
  );

  const fields = () => (
    <>
      <LabelledField
        label="课时标题"
        maxLength={160}
        value={lesson.title}
        editable={!disabled}
        onChangeText={(title) => set({ title })}
      />
      {type !== 'video' && (
        <LabelledField
          label="课时时长（秒）"
          keyboardType="number-pad"
          // Anything but digits is kept as -1, which a save refuses. The field shows it as empty.
          value={lesson.durationSeconds < 0 ? '' : String(lesson.durationSeconds)}
          editable={!disabled}
          onChangeText={(text) => set({ durationSeconds: /^\d{1,15}$/.test(text) ? Number(text) : -1 })}
        />
      )}
      {button(lesson.preview ? '试看：已开启' : '试看：已关闭', () => set({ preview: !lesson.preview }))}
      {type === 'file' &&
        button(lesson.downloadAllowed ? '下载：已允许' : '下载：不允许', () =>
          set({ downloadAllowed: !lesson.downloadAllowed }),
        )}
      {type === 'article' ? (
        <LabelledField
          label="图文课时正文"
          multiline
          maxLength={100_000}
          value={lesson.articleBody ?? ''}
          editable={!disabled}
          onChangeText={(articleBody) => set({ articleBody })}
        />
      ) : (
        (media ?? (
          <Text style={footnote}>先保存草稿以取得课时编号，再上传私有课件。不要填入公开视频链接。</Text>
        ))
      )}
    </>
  );

  return (
    <View style={[styles.lesson, { borderTopColor: separator }]}>
      <Text style={callout}>{`${place + 1}. ${lesson.title}`}</Text>
      <Text style={footnote}>{isFixed ? `已发布${noun}，只读保留` : `可编辑${noun}`}</Text>
      {type === 'video' && <Text style={footnote}>{authorVideoDurationLabel(lesson, sourceCourse)}</Text>}
      {!isFixed && (
        <>
          {button(isOpen ? '收起课时编辑' : `编辑${noun}`, () => onOpen(isOpen ? null : lesson.key))}
          {isOpen && fields()}
          <OrderButtons
            {...freedom}
            noun="课时"
            onMove={(offset) => onEdit(lesson, (lessons, at) => moveItem(lessons, at, offset))}
            onRemove={() => set(null)}
          />
        </>
      )}
    </View>
  );
});

const styles = StyleSheet.create({
  lesson: { borderTopWidth: StyleSheet.hairlineWidth, marginTop: 12, paddingTop: 12 },
});
