/*
 * Drives a video element that exists apart from React. The player creates it and listens to it,
 * and the view finds it through a shared map and moves it into its own div. Source, position and
 * listeners therefore belong to the player and not to the view.
 */
import { useLayoutEffect, useRef } from 'react';

import type { MediaPlayer, MediaViewProps, PlayerSource } from './mediaPlayerPort';

const elements = new WeakMap<MediaPlayer, HTMLVideoElement>();

/** A `<video>`. What this browser can't play, such as DASH, ends in the status "error". */
export function createMediaPlayer(): MediaPlayer {
  const video = document.createElement('video');
  video.playsInline = true;
  video.disablePictureInPicture = true;
  video.disableRemotePlayback = true;
  video.setAttribute('controlslist', 'nodownload noremoteplayback');
  Object.assign(video.style, { position: 'absolute', width: '100%', height: '100%', objectFit: 'contain' });

  // All handlers of one call share a signal, so a single abort removes them together.
  function on(handlers: Partial<Record<keyof HTMLMediaElementEventMap, () => void>>): () => void {
    const listening = new AbortController();
    for (const [name, handler] of Object.entries(handlers)) {
      video.addEventListener(name, handler, { signal: listening.signal });
    }
    return () => listening.abort();
  }

  function setSource(source: PlayerSource | null): void {
    if (source) video.src = source.uri;
    else video.removeAttribute('src');
    // Removing the attribute alone leaves the old media in place; `load()` drops it. Without a
    // source no `loadstart` follows, so the status stays "idle".
    video.load();
  }

  const player: MediaPlayer = {
    load: async (source) => setSource(source),
    // A start that is refused or interrupted shows in the events.
    play: () => void video.play().catch(() => {}),
    pause: () => video.pause(),
    position: () => video.currentTime,
    seek: (seconds) => void (video.currentTime = seconds),
    setRate: (rate) => void (video.playbackRate = rate),
    release() {
      video.pause();
      setSource(null);
    },
    onStatus: (listener) =>
      on({
        emptied: () => listener('idle'),
        loadstart: () => listener('loading'),
        canplay: () => listener('readyToPlay'),
        error: () => listener('error'),
      }),
    // Loading anew stops playback without a `pause` event, so `emptied` has to report it.
    onPlaying: (listener) =>
      on({ playing: () => listener(true), pause: () => listener(false), emptied: () => listener(false) }),
    onTime: (listener) => on({ timeupdate: () => listener(video.currentTime) }),
    onEnd: (listener) => on({ ended: () => listener() }),
  };
  elements.set(player, video);
  return player;
}

export function MediaView({ player, controls }: MediaViewProps) {
  const place = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const video = elements.get(player);
    if (!video) return;
    video.controls = controls;
    place.current?.append(video);
    // A browser pauses a video that stays out of the document. When `controls` changes, React
    // removes and appends it within one commit, so it plays on.
    return () => video.remove();
  }, [player, controls]);
  return <div ref={place} style={{ position: 'relative', flex: 1 }} />;
}
