import { createViewState } from '../../../core/createViewState';
import { createLatestRequest } from '../../../core/currentness/createLatestRequest';
import { runtimeConfig } from '../../../core/release/runtimeConfig';
import { serverNow } from '../../../core/serverClock';
import { LONGEST_TIMER_MS } from '../../../core/whenReached';
import type { PlayerFrameEvents } from '../../../courses/preview/player/createPlayerAttempt';
import {
  type PrivatePlayerSession,
  resolvePrivateVODAuthorPreview,
} from '../../../courses/preview/player/playerSession';
import type { CommandSink, PrivatePlayerCommand } from '../../../courses/preview/player/playerTypes';
import { resolveNativeContentType } from '../../../courses/preview/resolveNativeContentType';
import { appLifecycle } from '../../../platform/appLifecycle';
import { isInForeground } from '../../../platform/foreground';
import { createMediaPlayer } from '../../../platform/mediaPlayer';
import type { MediaPlayer, PlayerSource } from '../../../platform/mediaPlayerPort';
import { readFailure } from '../../failureSentences';
import type { CourseWriteContext } from '../../uploads/verifyCourseWrite';
import { type AuthorPreviewRequest, readCourseAuthorPreview } from './readCourseAuthorPreview';
import type { AuthorPreviewGrant } from './validateAuthorPreview';

export interface PreviewSubject {
  context: Required<CourseWriteContext>;
  lessonId: string;
  expected: AuthorPreviewRequest;
}

/** One accepted grant. Once the preview has stopped, nothing of it acts any more. */
export interface ShownPreview {
  grant: AuthorPreviewGrant;
  session: PrivatePlayerSession | null;
  canControl: () => boolean;
  control: (command: PrivatePlayerCommand) => void;
  fail: () => void;
  frameEvents: PlayerFrameEvents;
}

interface PreviewState {
  player: MediaPlayer | null;
  shown: ShownPreview | null;
  /** The screen is focused and the app in the foreground. */
  inSight: boolean;
  verifying: boolean;
  ready: boolean;
  message: string;
}

const STOPPED = { shown: null, verifying: false, ready: false };

function nativeSourceOf({ source }: AuthorPreviewGrant): PlayerSource | null {
  if (source.type === 'aliyun_vod' || source.type === 'file' || source.url === null) return null;
  return { uri: source.url, contentType: resolveNativeContentType(source, 'ios') };
}

function steer(player: MediaPlayer | null, command: PrivatePlayerCommand): void {
  if (command.type === 'play') player?.play();
  if (command.type === 'pause') player?.pause();
  if (command.type === 'seek') player?.seek(command.positionSeconds);
  if (command.type === 'rate') player?.setRate(command.rate);
}

/** An author's preview of one lesson. Every departure forgets the grant, and only the author asks for another. */
export function createMediaPreview({ context, lessonId, expected }: PreviewSubject, focused: boolean) {
  const { getSnapshot, subscribe, change } = createViewState<PreviewState>({
    ...STOPPED,
    player: null,
    inSight: false,
    message: '',
  });
  const verification = createLatestRequest();
  let sink: CommandSink | null = null;
  let expiry: ReturnType<typeof setTimeout> | undefined;
  let playerChain = Promise.resolve();

  /** Sources change in turn, so that an emptying never overtakes a later load. */
  function withPlayer(step: (player: MediaPlayer) => Promise<void> | void): Promise<void> {
    const { player } = getSnapshot();
    const done = playerChain.then(() => (player ? step(player) : undefined));
    playerChain = done.catch(() => {});
    return done;
  }

  function stop(message = getSnapshot().message): void {
    verification.abort();
    clearTimeout(expiry);
    sink?.({ type: 'destroy' });
    sink = null;
    getSnapshot().player?.pause();
    void withPlayer((player) => player.load(null));
    change({ ...STOPPED, message });
  }

  function accept(
    grant: AuthorPreviewGrant,
    session: PrivatePlayerSession | null,
    signal: AbortSignal,
  ): void {
    const timeLeft = () => Date.parse(grant.source.expiresAt) - serverNow();
    const expired = '课件预览授权已到期，请重新核验';
    if (timeLeft() <= 0) throw new Error(expired);
    let isPlaying = false;
    const canControl = () => !signal.aborted && getSnapshot().ready && timeLeft() > 0;
    const paused = () => void (isPlaying = false);

    function control(command: PrivatePlayerCommand): void {
      if (!canControl()) return;
      if (session) sink?.(command);
      else steer(getSnapshot().player, command);
    }
    function fail(): void {
      if (!signal.aborted) stop('课件预览暂不可用，请重新核验');
    }
    const frameEvents: PlayerFrameEvents = {
      onCommandSink(given) {
        if (!signal.aborted) sink = given;
      },
      onReady() {
        paused();
        if (!signal.aborted) change({ ready: true });
      },
      onPlaying: () => void (isPlaying = true),
      onPaused: paused,
      onEnded: paused,
      onTogglePlayback: () => control({ type: isPlaying ? 'pause' : 'play' }),
      onTime() {},
      onTrialEnded: fail,
      onCredentialExpired: fail,
      onError: fail,
    };
    expiry = setTimeout(() => stop(expired), Math.min(timeLeft(), LONGEST_TIMER_MS));
    change({
      shown: { grant, session, canControl, control, fail, frameEvents },
      ready: !session,
      verifying: false,
    });
  }

  async function verify(): Promise<void> {
    if (!getSnapshot().inSight || getSnapshot().verifying) return;
    stop('');
    const signal = verification.begin();
    const isValid = () => !signal.aborted;
    change({ verifying: true });
    try {
      const grant = await readCourseAuthorPreview(context, lessonId, expected, signal, isValid);
      const session = resolvePrivateVODAuthorPreview(grant, runtimeConfig.webUrl);
      await withPlayer((player) => (isValid() ? player.load(nativeSourceOf(grant)) : undefined));
      if (isValid()) accept(grant, session, signal);
    } catch (error) {
      if (isValid()) stop(readFailure('课件预览暂不可用，请返回编辑页核对')(error));
    }
  }

  function open(): () => void {
    const player = createMediaPlayer();
    let inFront = isInForeground();
    const listening = [
      player.onStatus((status) => status === 'error' && getSnapshot().shown?.fail()),
      appLifecycle.onState((state) => {
        if (inFront === (state === 'active')) return;
        inFront = !inFront;
        change({ inSight: focused && inFront });
        stop(inFront ? '请重新核验后继续预览' : '预览已暂停，请重新核验后打开');
      }),
    ];
    change({ player, inSight: focused && inFront });
    void verify();
    return () => {
      for (const stopListening of listening) stopListening();
      stop();
      void withPlayer(() => player.release());
      change({ player: null, inSight: false });
    };
  }

  return { getSnapshot, subscribe, open, verify };
}
