import { Text, View } from 'react-native';

import { labelFor } from '../../core/labels';
import { androidStatusLabel } from '../../core/messages/mobileErrorMessage';
import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { socialTokens, socialTypography } from '../../ui/tokens';
import { Button, Notice } from '../../ui/widgets';
import { lessonLockedMessage } from '../stack/createLessonUnlock';
import type { OpenedLesson } from './findLesson';

const NOT_YET = {
  article: '这节正文暂时还不能在这里阅读。',
  video: '这节视频暂时还不能在这里播放。',
  audio: '这节音频暂时还不能在这里播放。',
  file: '这节文件暂时还不能在这里打开。',
};

export function LessonContent({ lesson, onUnlock }: { lesson: OpenedLesson; onUnlock: () => void }) {
  const { title, type, courseTitle, isLocked, articleBody } = lesson;
  const styles = useStyles();
  const isReadable = type === 'article' && (isLocked || articleBody !== undefined);
  return (
    <View style={styles.page}>
      <Text style={styles.facts}>{`${courseTitle} · ${androidStatusLabel('lessonType', type)}`}</Text>
      <Text role="heading" style={styles.title}>
        {title}
      </Text>
      {!isReadable && <Notice>{labelFor(NOT_YET, type, '这节内容暂时还不能在这里打开。')}</Notice>}
      {isLocked ? (
        <>
          <Notice>{lessonLockedMessage}</Notice>
          <Button title="查看课程详情" onPress={onUnlock} />
        </>
      ) : (
        isReadable && (
          <Text selectable style={styles.body}>
            {articleBody?.trim() || '此课时暂未填写正文'}
          </Text>
        )
      )}
    </View>
  );
}

const useStyles = paletteStyles((palette) => ({
  page: { width: '100%', maxWidth: socialTokens.contentMaxWidth, alignSelf: 'center', paddingTop: 8 },
  facts: { ...socialTypography.meta, color: palette.secondaryText },
  title: {
    fontSize: 24,
    lineHeight: 34,
    fontWeight: '600',
    marginTop: 6,
    marginBottom: 16,
    color: palette.text,
  },
  body: { fontSize: 17, lineHeight: 31, marginBottom: 24, color: palette.text },
}));
