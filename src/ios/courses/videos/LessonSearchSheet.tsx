import { type ReactNode, useState } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';

import { useLease } from '../../../core/currentness/useLease';
import { useIOSDesign } from '../../../ui/ios/design';
import { Modal } from '../../../ui/Modal';
import { SafeArea } from '../../../ui/SafeArea';
import { Button, Field, Notice } from '../../../ui/widgets';
import { useTextStyles } from '../../useTextStyles';
import { IOSCoursePagedList } from './IOSCoursePagedList';
import type { TargetLesson } from './targetLessons';

interface SheetProps {
  texts: { heading?: string; cancel: string; search: string; list: string; noMatch?: string };
  lessons: readonly TargetLesson[];
  enabled: boolean;
  isCurrent: () => boolean;
  renderLesson: (lesson: TargetLesson, choose: () => void) => ReactNode;
  onChoose: (lessonId: string) => void;
  onClose: () => void;
}

/** A sheet that finds a lesson by its label. It's open while it's drawn, and takes its search text with it. */
export function LessonSearchSheet({ texts, lessons, enabled, isCurrent, ...owner }: SheetProps) {
  const { theme, reduceMotion } = useIOSDesign();
  const { headline } = useTextStyles();
  const [search, setSearch] = useState('');
  const shown = useLease([], { followsForeground: false });
  const drawn = useLease([search, lessons], { active: enabled, followsForeground: false });
  const wanted = search.trim().toLowerCase();
  const matches = lessons.filter(({ label }) => label.toLowerCase().includes(wanted));

  // The system may report a dismissal when the next sheet is already open.
  const close = () => shown.isCurrent() && owner.onClose();
  const choose = (id: string) => drawn.isCurrent() && isCurrent() && owner.onChoose(id);

  return (
    <Modal
      aria-label={texts.heading ?? texts.list}
      presentationStyle="pageSheet"
      animationType={reduceMotion ? 'none' : 'slide'}
      onRequestClose={close}
      onDismiss={close}
    >
      <SafeArea
        edges={['top', 'bottom']}
        style={[styles.sheet, { backgroundColor: theme.colors.background }]}
      >
        <View style={styles.head}>
          {texts.heading !== undefined && (
            <Text role="heading" style={headline}>
              {texts.heading}
            </Text>
          )}
          <Button title={texts.cancel} variant="light" onPress={close} />
          <Field
            aria-label={texts.search}
            placeholder="搜索章节或课时"
            maxLength={120}
            value={search}
            onChangeText={(text) => isCurrent() && setSearch(text)}
          />
        </View>
        <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.body}>
          {matches.length === 0 && texts.noMatch !== undefined && <Notice>{texts.noMatch}</Notice>}
          <IOSCoursePagedList
            key={search}
            label={texts.list}
            items={matches}
            enabled={enabled}
            itemKey={({ id }) => id}
            renderItem={(lesson) => owner.renderLesson(lesson, () => choose(lesson.id))}
          />
        </ScrollView>
      </SafeArea>
    </Modal>
  );
}

const styles = StyleSheet.create({
  sheet: { flex: 1 },
  head: { padding: 16, paddingBottom: 0, gap: 8 },
  body: { padding: 16, paddingTop: 0 },
});
