/*
 * Puts the port's functions around an expo-video player. Callers hold only the wrapper, and the
 * view finds the native player behind it through a map that both share. Each subscription is
 * turned into a function that removes it.
 */
import { createVideoPlayer, type VideoPlayer, VideoView } from 'expo-video';

import type { MediaPlayer, MediaViewProps } from './mediaPlayerPort';

/**
 * Weak, so that an entry doesn't keep alive a player that nobody holds any more.
 */
const nativePlayers = new WeakMap<MediaPlayer, VideoPlayer>();

const removing = (subscription: { remove(): void }) => () => subscription.remove();

export function createMediaPlayer(): MediaPlayer {
  const native = createVideoPlayer(null);
  native.loop = false;
  native.staysActiveInBackground = false;
  native.showNowPlayingNotification = false;
  native.allowsExternalPlayback = false;
  // In seconds. It sets the pace of `timeUpdate`, and with it of `onTime`; at 0 there would be no
  // such events.
  native.timeUpdateEventInterval = 1;

  const player: MediaPlayer = {
    load: (source) => native.replaceAsync(source),
    play: () => native.play(),
    pause: () => native.pause(),
    position: () => native.currentTime,
    seek: (seconds) => void (native.currentTime = seconds),
    setRate: (rate) => void (native.playbackRate = rate),
    release() {
      // Pausing has to come first, as the native object can't be used once it's released.
      native.pause();
      native.release();
    },
    onStatus: (listener) => removing(native.addListener('statusChange', ({ status }) => listener(status))),
    onPlaying: (listener) =>
      removing(native.addListener('playingChange', ({ isPlaying }) => listener(isPlaying))),
    onTime: (listener) =>
      removing(native.addListener('timeUpdate', ({ currentTime }) => listener(currentTime))),
    onEnd: (listener) => removing(native.addListener('playToEnd', listener)),
  };
  nativePlayers.set(player, native);
  return player;
}

/**
 * The view needs a player made by `createMediaPlayer` above; for another one the map has no entry.
 */
export function MediaView({ player, controls }: MediaViewProps) {
  return (
    <VideoView
      player={nativePlayers.get(player)}
      nativeControls={controls}
      fullscreenOptions={{ enable: controls }}
      allowsPictureInPicture={false}
      contentFit="contain"
      style={{ flex: 1 }}
    />
  );
}
