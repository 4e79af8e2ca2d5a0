/*
 * A player without media, whose state is a plain object that tests can read. Commands go through
 * one function, which updates the state and emits what differs. Loading stops at "loading": the
 * test plays the part of the decoder and reports the status or the end.
 */
import { createListeners } from './listeners';
import type { MediaPlayer, MediaViewProps, PlayerSource, PlayerStatus } from './mediaPlayerPort';

export interface TestMediaPlayer extends MediaPlayer {
  state: { source: PlayerSource | null; isPlaying: boolean; seconds: number; rate: number };
  reportStatus: (status: PlayerStatus) => void;
  reportEnd: () => void;
}

/** The players that aren't released, newest last. They decode nothing: the test says how a source turns out. */
export const mediaPlayers: TestMediaPlayer[] = [];

export function createMediaPlayer(): MediaPlayer {
  const state: TestMediaPlayer['state'] = { source: null, isPlaying: false, seconds: 0, rate: 1 };
  const status = createListeners<PlayerStatus>();
  const playing = createListeners<boolean>();
  const time = createListeners<number>();
  const end = createListeners<void>();

  /** The phone's player throws as well once it's released. */
  function change(next: Partial<typeof state>): void {
    // In `play` this throws at the call, while in `load`, being async, it becomes a rejected
    // promise.
    if (!mediaPlayers.includes(player)) throw new Error('The player was released.');
    // Compared so that only a real change is heard: pausing a paused player emits nothing. Loading
    // while it plays at second 5 emits the time 0, then playing false.
    const before = { ...state };
    Object.assign(state, next);
    if (state.seconds !== before.seconds) time.emit(state.seconds);
    if (state.isPlaying !== before.isPlaying) playing.emit(state.isPlaying);
  }

  const player: TestMediaPlayer = {
    state,
    async load(source) {
      change({ source, isPlaying: false, seconds: 0 });
      status.emit(source ? 'loading' : 'idle');
    },
    play: () => change({ isPlaying: true }),
    pause: () => change({ isPlaying: false }),
    position: () => state.seconds,
    seek: (seconds) => change({ seconds }),
    setRate: (rate) => change({ rate }),
    release() {
      // Paused while still in the list, so listeners hear of the stop. A second release throws
      // here, before `splice` could get -1 and remove another player.
      player.pause();
      mediaPlayers.splice(mediaPlayers.indexOf(player), 1);
    },
    onStatus: status.add,
    onPlaying: playing.add,
    onTime: time.add,
    onEnd: end.add,
    reportStatus: status.emit,
    reportEnd() {
      player.pause();
      end.emit();
    },
  };
  mediaPlayers.push(player);
  return player;
}

export const MediaView = (_props: MediaViewProps) => null;
