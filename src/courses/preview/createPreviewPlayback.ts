/*
 * Plays the media of one grant, either with the phone's own player or through the private player's
 * document, and gives both the same state and controls. A source with an address is opened as a
 * file; otherwise a document is resolved for the frame to show. Commands go through a single sink,
 * which the file player sets here and the frame hands in through its events. Readiness, playing
 * and position come back from either side into one state.
 */
import { createViewState } from '../../core/createViewState';
import { runtimeConfig } from '../../core/release/runtimeConfig';
import { appLifecycle } from '../../platform/appLifecycle';
import { createMediaPlayer } from '../../platform/mediaPlayer';
import type { MediaPlayer } from '../../platform/mediaPlayerPort';
import { hasExpired } from './authorPreviewGrant';
import type { ShownGrant } from './createAuthorPreview';
import { type PrivatePlayerSession, resolveAndroidAliyunPrivatePlayerDocument } from './player/playerSession';
import type { CommandSink, PrivatePlayerCommand } from './player/playerTypes';
import { resolveNativeContentType } from './resolveNativeContentType';

interface PlaybackState {
  /** An uploaded file has the phone's player, a cloud video the private player's document. */
  player: MediaPlayer | null;
  document: PrivatePlayerSession | null;
  isReady: boolean;
  isPlaying: boolean;
  position: number;
}

/** Plays the sound or video of one grant. Both kinds of player take the same commands. */
export function createPreviewPlayback({ preview, onError, onExpired }: ShownGrant) {
  const { source } = preview;
  const { getSnapshot, subscribe, change } = createViewState<PlaybackState>({
    player: null,
    document: null,
    isReady: false,
    isPlaying: false,
    position: 0,
  });
  // While this is null a command is dropped, not queued for later.
  let sink: CommandSink | null = null;

  const setReady = () => change({ isReady: true });
  const setPlaying = (isPlaying: boolean) => change({ isPlaying });
  // Negative numbers and NaN both fail the comparison and become 0.
  const setPosition = (seconds: number) => change({ position: seconds > 0 ? seconds : 0 });
  const send = (command: PrivatePlayerCommand) => sink?.(command);

  function openFile(uri: string): void {
    const player = createMediaPlayer();
    // The unsubscribers are kept so that destroy can end each of them.
    const listening = [
      player.onStatus((status) => {
        if (status === 'readyToPlay') setReady();
        if (status === 'error') onError();
      }),
      player.onPlaying(setPlaying),
      player.onTime(setPosition),
    ];
    const contentType = resolveNativeContentType(source, 'android');
    // Readiness may be reported by the status or by the finished load, whichever comes first;
    // setting it twice does no harm.
    const loaded = player.load({ uri, contentType }).then(setReady, onError);
    sink = (command) => {
      if (command.type === 'play') player.play();
      if (command.type === 'pause') player.pause();
      if (command.type === 'rate') player.setRate(command.rate);
      if (command.type !== 'destroy') return;
      // Listening ends before the player is paused and emptied, so the events of its shutdown
      // don't reach the state or onError.
      for (const stop of listening) stop();
      player.pause();
      // Release waits until both the first load and the emptying one have settled, whether they
      // succeeded or failed, so the player isn't released in the middle of a load.
      void Promise.allSettled([loaded, player.load(null)]).then(() => player.release());
    };
    change({ player });
  }

  function open(): () => void {
    try {
      if (source.url !== null) openFile(source.url);
      else change({ document: resolveAndroidAliyunPrivatePlayerDocument(preview, runtimeConfig.webUrl) });
    } catch {
      onError();
    }
    const stopFollowing = appLifecycle.onState((state) => {
      if (state !== 'active') send({ type: 'pause' });
    });
    return () => {
      stopFollowing();
      // Destroy has to be sent before the sink is cleared, since a command without a sink goes
      // nowhere and the file player would never be released.
      send({ type: 'destroy' });
      sink = null;
    };
  }

  return {
    getSnapshot,
    subscribe,
    open,
    toggle(): void {
      const { isReady, isPlaying } = getSnapshot();
      // Expiry is asked at each tap, so a grant that ran out while the media was paused can't be
      // resumed.
      if (!isReady || hasExpired(preview)) onExpired();
      else send({ type: isPlaying ? 'pause' : 'play' });
    },
    setRate: (rate: number) => send({ type: 'rate', rate }),
    /** What the private player's frame reports. */
    frameEvents: {
      onCommandSink: (given: CommandSink | null) => void (sink = given),
      onReady: setReady,
      onPlaying: () => setPlaying(true),
      onPaused: () => setPlaying(false),
      onEnded: () => setPlaying(false),
      onTrialEnded: () => setPlaying(false),
      onTime: setPosition,
      onCredentialExpired: onExpired,
      onError,
    },
  };
}
