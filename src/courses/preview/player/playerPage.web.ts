// The script of the private player's page. After a change, run `npx tsx scripts/buildPrivatePlayer.ts`.
import { serverNow } from '../../../core/serverClock';
import { whenReached } from '../../../core/whenReached';
import {
  PLAYER_CHANNEL,
  type PlayerPageConfig,
  type PrivatePlayerCommand,
  type PrivatePlayerEvent,
} from './playerTypes';

/** As much of the video service's player as the page uses. */
interface Kit {
  on(event: 'ready' | 'playing' | 'pause' | 'ended' | 'timeupdate' | 'error', listener: () => void): void;
  play(): Promise<void> | void;
  pause(): void;
  seek(seconds: number): void;
  setSpeed(rate: number): void;
  getCurrentTime(): number;
  getDuration(): number;
  dispose(): void;
}

declare const ztvPlayerConfig: PlayerPageConfig;
declare const Aliplayer: new (options: object) => Kit;
declare const ReactNativeWebView: { postMessage(data: string): void };

const { nonce, baseUrl, kitUrl, source, policy, watermark, requiresServiceWorker, asksToToggle } =
  ztvPlayerConfig;
// No reply comes here, so `serverNow` is the phone's own time, and so is this.
const expiry = Date.parse(source.expiresAt);
const limit = policy.trialSeconds ?? Infinity;
const toggle = document.getElementById('ztv-toggle')!;

let kit: Kit | null = null;
let isOver = false;
let isPlaying = false;

function post(event: PrivatePlayerEvent): void {
  if (!isOver) ReactNativeWebView.postMessage(JSON.stringify({ channel: PLAYER_CHANNEL, nonce, ...event }));
}

/** Nothing plays and nothing is said after this. */
function end(lastWord?: PrivatePlayerEvent): void {
  if (isOver) return;
  if (lastWord) post(lastWord);
  isOver = true;
  toggle.hidden = true;
  kit?.pause();
  kit?.dispose();
}

const fail = (code: string) => end({ type: 'error', code });
const expire = () => end({ type: 'credential-expired' });
const seconds = (value: number) => (Number.isFinite(value) && value > 0 ? value : 0);

/** Holds the player back where it may not play. A timer alone wouldn't do: a page that sleeps has none. */
function mayPlay(player: Kit): boolean {
  if (isOver) return false;
  if (serverNow() >= expiry) {
    expire();
    return false;
  }
  const isUsedUp = player.getCurrentTime() >= limit;
  if (!isUsedUp && !document.hidden) return true;
  player.pause();
  if (isUsedUp) post({ type: 'trial-ended' });
  return false;
}

const isAllowedRate = (rate: number) =>
  policy.canSpeed && rate > 0 && rate <= 4 && (policy.allowedPlaybackRates?.includes(rate) ?? true);

async function obey(command: PrivatePlayerCommand): Promise<void> {
  if (command.type === 'destroy') end();
  if (!kit || isOver) return;
  if (command.type === 'play' && mayPlay(kit)) await kit.play();
  if (command.type === 'pause') kit.pause();
  if (command.type === 'rate' && isAllowedRate(command.rate)) kit.setSpeed(command.rate);
  if (command.type === 'seek' && policy.canSeek && Number.isFinite(command.positionSeconds)) {
    kit.seek(Math.min(seconds(command.positionSeconds), limit));
  }
}

const attempt = (command: PrivatePlayerCommand) =>
  void obey(command).catch(() => post({ type: 'error', code: 'command-failed' }));

function showPlaying(playing: boolean, type: 'playing' | 'paused' | 'ended'): void {
  isPlaying = playing;
  toggle.classList.toggle('playing', playing);
  toggle.setAttribute('aria-label', playing ? '暂停' : '播放');
  post({ type });
}

function startKit(): Kit {
  const player = new Aliplayer({
    id: 'ztv-player',
    vid: source.videoId,
    playauth: source.playAuth,
    encryptType: 1,
    width: '100%',
    height: '100%',
    autoplay: false,
    playsinline: true,
    // The player's own controls would pass by the policy.
    skinLayout: false,
  });
  player.on('ready', () => {
    if (isOver || !toggle.hidden) return;
    if (policy.resumeSeconds > 0) player.seek(Math.min(policy.resumeSeconds, limit));
    toggle.hidden = false;
    post({ type: 'ready' });
  });
  player.on('playing', () => mayPlay(player) && showPlaying(true, 'playing'));
  player.on('pause', () => showPlaying(false, 'paused'));
  player.on('ended', () => showPlaying(false, 'ended'));
  player.on('error', () => fail('player-error'));
  player.on('timeupdate', () => {
    if (isOver) return;
    const positionSeconds = Math.min(seconds(player.getCurrentTime()), limit);
    post({ type: 'time', positionSeconds, durationSeconds: seconds(player.getDuration()) });
    if (isPlaying) mayPlay(player);
  });
  return player;
}

function loadKit(): void {
  const script = document.createElement('script');
  script.src = kitUrl;
  script.addEventListener('error', () => fail('player-load-failed'));
  script.addEventListener('load', () => {
    try {
      if (!isOver) kit = startKit();
    } catch {
      fail('player-start-failed');
    }
  });
  document.head.append(script);
}

try {
  history.replaceState(null, '', baseUrl);
} catch {
  // A web view that refuses this has given the page its address itself. The app checks it on every message.
}
document.getElementById('ztv-watermark')!.textContent = watermark;
Object.assign(window, {
  ztvPlayerCommand: (command: PrivatePlayerCommand & { nonce: string }) =>
    command.nonce === nonce && attempt(command),
});
toggle.addEventListener('click', () =>
  asksToToggle ? post({ type: 'toggle-requested' }) : attempt({ type: isPlaying ? 'pause' : 'play' }),
);
document.addEventListener('visibilitychange', () => document.hidden && attempt({ type: 'pause' }));
whenReached(expiry, expire);
if (requiresServiceWorker && !('serviceWorker' in navigator)) fail('service-worker-unavailable');
if (!isOver) loadKit();
