// What the app and the player's page agree on. The page's script is bundled with this file, so it imports nothing.

export const PLAYER_CHANNEL = 'ztv-native-private-player';

export type PrivatePlayerCommand =
  | { type: 'play' | 'pause' | 'destroy' }
  | { type: 'seek'; positionSeconds: number }
  | { type: 'rate'; rate: number };

export type CommandSink = (command: PrivatePlayerCommand) => void;

export const PLAIN_EVENTS = [
  'ready',
  'playing',
  'paused',
  'ended',
  'trial-ended',
  'credential-expired',
  'toggle-requested',
] as const;

export type PrivatePlayerEvent =
  | { type: (typeof PLAIN_EVENTS)[number] }
  | { type: 'error'; code: string }
  | { type: 'time'; positionSeconds: number; durationSeconds: number };

export interface PlayerPolicy {
  resumeSeconds: number;
  /** Playback ends here. */
  trialSeconds?: number;
  canSeek: boolean;
  canSpeed: boolean;
  allowedPlaybackRates?: number[];
}

export interface PlayerPageConfig {
  nonce: string;
  baseUrl: string;
  kitUrl: string;
  source: { videoId: string; playAuth: string; expiresAt: string };
  policy: PlayerPolicy;
  watermark: string;
  requiresServiceWorker: boolean;
  /** The page's own button only asks the app, which then sends the command. */
  asksToToggle: boolean;
}
