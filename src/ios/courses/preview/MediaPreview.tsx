import { StyleSheet, Text, View } from 'react-native';

import { useController } from '../../../core/useController';
import type { PrivatePlayerCommand } from '../../../courses/preview/player/playerTypes';
import { MediaView } from '../../../platform/mediaPlayer';
import type { MediaPlayer } from '../../../platform/mediaPlayerPort';
import { PdfFrame } from '../../../platform/pdfFrame';
import { useIOSRouteFocus } from '../../../ui/ios/routeContext';
import { Button, ButtonRow, Notice } from '../../../ui/widgets';
import { useTextStyles } from '../../useTextStyles';
import { courseVideoDurationLabel } from '../editor/model/videoDurationGate';
import { createMediaPreview, type PreviewSubject, type ShownPreview } from './createMediaPreview';
import { PrivateVODPlayerFrame } from './PrivateVODPlayerFrame';

export function MediaPreview(subject: PreviewSubject) {
  const { focused } = useIOSRouteFocus();
  const [{ player, shown, inSight, verifying, ready, message }, preview] = useController(
    () => createMediaPreview(subject, focused),
    [JSON.stringify(subject), focused],
  );
  return (
    <View style={styles.stack}>
      <Notice>作者只读预览，不记录学习进度，不发布、扣款、下载或投屏。离开后需重新核验权限。</Notice>
      {message !== '' && <Notice>{message}</Notice>}
      {verifying && <Notice>正在核验课件预览…</Notice>}
      {shown && player && <Lesson {...{ shown, player, ready }} />}
      <Button title="重新核验预览" disabled={verifying || !inSight} onPress={() => void preview.verify()} />
    </View>
  );
}

function Lesson({ shown, player, ready }: { shown: ShownPreview; player: MediaPlayer; ready: boolean }) {
  const { headline, footnote } = useTextStyles();
  const { lesson, source, policy, watermark } = shown.grant;
  const isFile = source.type === 'file';
  const button = (title: string, command: PrivatePlayerCommand) => (
    <Button
      key={title}
      title={title}
      variant="light"
      disabled={!ready}
      onPress={() => shown.control(command)}
    />
  );
  return (
    <>
      <Text role="heading" style={headline}>
        {lesson.title}
      </Text>
      {lesson.type === 'video' && (
        <Text style={footnote}>{courseVideoDurationLabel(lesson.durationSeconds)}</Text>
      )}
      {shown.session && <PrivateVODPlayerFrame session={shown.session} {...shown.frameEvents} />}
      {!shown.session && !isFile && (
        <View style={styles.picture}>
          <MediaView player={player} controls={false} />
        </View>
      )}
      {isFile && <FileView shown={shown} />}
      <Text style={footnote}>{watermark.text}</Text>
      {!isFile && (
        <ButtonRow>
          {button('播放预览', { type: 'play' })}
          {button('暂停预览', { type: 'pause' })}
          {button('从头预览', { type: 'seek', positionSeconds: 0 })}
          {policy.canSpeed &&
            policy.allowedPlaybackRates.map((rate) => button(`${rate}倍速`, { type: 'rate', rate }))}
        </ButtonRow>
      )}
    </>
  );
}

function FileView({ shown: { grant, canControl, fail } }: { shown: ShownPreview }) {
  const { url } = grant.source;
  if (!url || !/\.pdf$/i.test(new URL(url).pathname)) {
    return <Notice>此文件格式暂不支持站内预览，不会自动下载或导出。</Notice>;
  }
  return (
    <View style={styles.document}>
      <PdfFrame
        url={url}
        title={grant.lesson.title}
        allowNavigation={(address) => canControl() && (address === url || address === 'about:blank')}
        onError={fail}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  stack: { gap: 8 },
  picture: { width: '100%', height: 240, backgroundColor: '#000000' },
  document: { height: 480 },
});
