export interface PlayerSource {
  uri: string;
  contentType: 'auto' | 'progressive' | 'hls' | 'dash';
}

export type PlayerStatus = 'idle' | 'loading' | 'readyToPlay' | 'error';

/** A player's events. Each function adds a listener and returns the function that removes it. */
export interface PlayerEvents {
  onStatus(listener: (status: PlayerStatus) => void): () => void;
  onPlaying(listener: (isPlaying: boolean) => void): () => void;
  /** The position in seconds, at least once a second while it plays. */
  onTime(listener: (seconds: number) => void): () => void;
  onEnd(listener: () => void): () => void;
}

/**
 * Plays video and sound. It never starts by itself, loops, plays in the background, shows a notification or
 * hands its picture to another device.
 */
export interface MediaPlayer extends PlayerEvents {
  /** Ends when the source has been taken; whether it can be played comes as a status. Null empties the player. */
  load(source: PlayerSource | null): Promise<void>;
  play(): void;
  pause(): void;
  position(): number;
  seek(seconds: number): void;
  setRate(rate: number): void;
  /** Stops it for good. Nothing may be called afterwards. */
  release(): void;
}

/** The picture fills the view's parent and is scaled to fit. Picture in picture is never offered. */
export interface MediaViewProps {
  player: MediaPlayer;
  /** The player's own controls, which also offer the full screen. */
  controls: boolean;
}
