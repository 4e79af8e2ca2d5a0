import { memo } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { androidStatusLabel } from '../../core/messages/mobileErrorMessage';
import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { useAndroidSocialColors } from '../../ui/appearance/useAndroidAppearance';
import { AndroidOutlineIcon } from '../../ui/icons/AndroidOutlineIcon';
import { Pressable } from '../../ui/Pressable';
import { socialTypography } from '../../ui/tokens';
import { Empty, Notice, SectionTitle } from '../../ui/widgets';
import { type CourseLesson, type CourseRecord, readCourseDirectory } from '../course';
import { formatAndroidVideoDuration } from '../videoDuration';
import { studiedLessons } from './studiedLessons';

export interface CourseDirectoryProps {
  course: CourseRecord;
  progress: readonly unknown[] | null;
  progressError: string;
  onOpen: (lessonId: string) => void;
}

/** The lessons under their chapters; nothing for a course that came without any. They can be thousands. */
export const CourseDirectory = memo(function CourseDirectory(props: CourseDirectoryProps) {
  const { course, progress, progressError, onOpen } = props;
  const styles = useStyles();
  const chapters = readCourseDirectory(course);
  if (!chapters) return null;
  const lessons = chapters.flatMap((chapter) => chapter.lessons);
  const begun = new Set(studiedLessons(progress ?? []));
  const begunCount = lessons.filter(({ id }) => begun.has(id)).length;
  return (
    <>
      <SectionTitle>课程目录</SectionTitle>
      {progressError !== '' && <Notice>{`学习进度：${progressError}`}</Notice>}
      {begunCount > 0 && (
        <View style={styles.progress}>
          <Text style={styles.facts}>{`已学过 ${begunCount} 节，共 ${lessons.length} 节`}</Text>
          <View aria-hidden style={styles.track}>
            <View style={[styles.bar, { width: `${(begunCount / lessons.length) * 100}%` }]} />
          </View>
        </View>
      )}
      {lessons.length === 0 && <Empty>课程还没有课节</Empty>}
      {chapters.map((chapter, i) => (
        <View key={i} style={styles.chapter}>
          {chapter.title !== '' && (
            <Text role="heading" aria-level={2} style={styles.chapterTitle}>
              {chapter.title}
            </Text>
          )}
          {chapter.lessons.map((lesson) => (
            <LessonRow
              key={lesson.id}
              lesson={lesson}
              place={lessons.indexOf(lesson) + 1}
              isBegun={begun.has(lesson.id)}
              onOpen={onOpen}
            />
          ))}
        </View>
      ))}
    </>
  );
});

interface LessonRowProps {
  lesson: CourseLesson;
  place: number;
  isBegun: boolean;
  onOpen: (lessonId: string) => void;
}

function LessonRow({ lesson, place, isBegun, onOpen }: LessonRowProps) {
  const { id, title, type, durationSeconds, preview } = lesson;
  const styles = useStyles();
  const { secondaryText } = useAndroidSocialColors();
  const facts = [
    androidStatusLabel('lessonType', type),
    type === 'video' && formatAndroidVideoDuration(durationSeconds),
    preview && '可试学',
    isBegun && '已学过',
  ];
  return (
    <Pressable
      role="button"
      onPress={() => onOpen(id)}
      style={({ pressed }) => [styles.lesson, pressed && styles.pressed]}
    >
      <Text aria-hidden style={[styles.place, isBegun && styles.placeBegun]}>
        {place}
      </Text>
      <View style={styles.lessonBody}>
        <Text style={styles.lessonTitle}>{title}</Text>
        <Text style={styles.facts}>{facts.filter(Boolean).join(' · ')}</Text>
      </View>
      <AndroidOutlineIcon name="arrow" size={18} color={secondaryText} />
    </Pressable>
  );
}

const useStyles = paletteStyles((palette) => ({
  facts: { ...socialTypography.meta, color: palette.secondaryText },
  progress: { gap: 8, marginBottom: 8 },
  track: { height: 4, borderRadius: 2, backgroundColor: palette.accentSurface },
  bar: { height: 4, borderRadius: 2, backgroundColor: palette.accent },
  chapter: { marginBottom: 12 },
  chapterTitle: { ...socialTypography.author, marginTop: 8, marginBottom: 2, color: palette.secondaryText },
  lesson: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 64,
    paddingVertical: 10,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: palette.separator,
  },
  pressed: { opacity: 0.7 },
  place: { ...socialTypography.author, minWidth: 22, textAlign: 'center', color: palette.secondaryText },
  placeBegun: { color: palette.accent },
  lessonBody: { flex: 1, gap: 2 },
  lessonTitle: { ...socialTypography.body, color: palette.text },
}));
