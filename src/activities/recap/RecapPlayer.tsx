import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';

import { isPicking, whilePicking } from '../../core/currentness/whilePicking';
import { useAndroidGestureExclusion } from '../../navigation/gestureExclusion';
import { appLifecycle } from '../../platform/appLifecycle';
import { isInForeground } from '../../platform/foreground';
import { createMediaPlayer, MediaView } from '../../platform/mediaPlayer';
import { Notice } from '../../ui/widgets';

/**
 * On Android the player's full screen is another activity, which sends the app to the background as a picker does. The
 * player may tell of it only after that, so a trip that begins this soon after a touch is taken for one there.
 */
const OPENING_MS = 1500;
const untilOpened = () => new Promise<void>((resolve) => setTimeout(resolve, OPENING_MS));

/** One video with the player's own controls. Another address needs a new instance. */
export function RecapPlayer({ url }: { url: string }) {
  const excludeGesture = useAndroidGestureExclusion();
  const [player] = useState(createMediaPlayer);
  const [failed, setFailed] = useState(false);

  useEffect(() => {
    const pauseInBackground = () => isInForeground() || isPicking() || player.pause();
    const stops = [
      player.onStatus((status) => setFailed(status === 'error')),
      player.onPlaying((isPlaying) => isPlaying && pauseInBackground()),
      appLifecycle.onState(pauseInBackground),
    ];
    player.load({ uri: url, contentType: 'auto' }).catch(() => setFailed(true));
    return () => {
      for (const stop of stops) stop();
      player.release();
    };
  }, [player, url]);

  return (
    <>
      <View
        style={styles.frame}
        onTouchStart={() => {
          excludeGesture();
          void whilePicking(untilOpened);
        }}
      >
        <MediaView player={player} controls />
      </View>
      {failed && <Notice>回顾视频暂时无法播放，请刷新回顾重试。</Notice>}
    </>
  );
}

const styles = StyleSheet.create({ frame: { width: '100%', aspectRatio: 16 / 9, backgroundColor: '#000' } });
