import { Image, Text, View } from 'react-native';

import { useController } from '../../core/useController';
import { MediaView } from '../../platform/mediaPlayer';
import { Button, Notice } from '../../ui/widgets';
import type { ShownGrant } from './createAuthorPreview';
import { createPreviewPlayback } from './createPreviewPlayback';
import { AndroidAliyunPrivatePlayerFrame } from './player/AndroidAliyunPrivatePlayerFrame';
import { usePreviewStyles } from './previewStyles';

export function AuthorPreviewMedia(shown: ShownGrant) {
  const { source, articleBody } = shown.preview;
  const styles = usePreviewStyles();
  if (source.type === 'article') {
    return (
      <Text selectable style={styles.article}>
        {articleBody || '此课时暂未填写正文'}
      </Text>
    );
  }
  if (source.type !== 'file') return <PreviewPlayer {...shown} />;
  if (!source.mimeType.startsWith('image/')) {
    return <Notice>当前文件格式暂不支持应用内预览；未下载，也未打开外部链接。</Notice>;
  }
  return (
    <Image
      aria-label="已保存的图片课件"
      source={{ uri: source.url }}
      resizeMode="contain"
      style={styles.image}
      onError={shown.onError}
    />
  );
}

function PreviewPlayer(shown: ShownGrant) {
  const { courseId, lessonId, policy, watermark } = shown.preview;
  const [state, playback] = useController(() => createPreviewPlayback(shown), [shown.preview]);
  const { player, document, isReady, isPlaying, position } = state;
  const styles = usePreviewStyles();
  return (
    <View style={styles.stack}>
      {document && (
        <AndroidAliyunPrivatePlayerFrame
          previewDocument={document}
          previewKey={`${courseId}:${lessonId}`}
          {...playback.frameEvents}
        />
      )}
      {player && (
        <View style={styles.picture}>
          <MediaView player={player} controls />
          <View aria-hidden style={styles.watermarkPlace}>
            <Text style={[styles.watermark, { opacity: watermark.opacity ?? 0.46 }]}>{watermark.text}</Text>
          </View>
        </View>
      )}
      <Text style={styles.meta}>{watermark.text}</Text>
      <Text style={styles.meta}>{`预览位置：${Math.floor(position)} 秒（不记录学习进度）`}</Text>
      <Button title={isPlaying ? '暂停预览' : '播放预览'} disabled={!isReady} onPress={playback.toggle} />
      {policy.canSpeed && (
        <View style={styles.rates}>
          {policy.allowedPlaybackRates.map((rate) => (
            <View key={rate} style={styles.rate}>
              <Button
                title={`${rate}倍`}
                variant="light"
                disabled={!isReady}
                onPress={() => playback.setRate(rate)}
              />
            </View>
          ))}
        </View>
      )}
    </View>
  );
}
