import { isUuidV4 } from '../../core/ids';
import { isRecord, isSafeInteger } from '../../core/json';
import type { PublicShareCard } from './publicWechatCard';
import {
  wechatShareReadiness,
  wechatShareUnavailable,
  type WechatScene,
  type WechatSharePort,
} from './wechatSharePort';

export type SharePhase =
  | 'idle'
  | 'checking'
  | 'waiting'
  | 'unavailable'
  | 'returned'
  | 'cancelled'
  | 'failed'
  | 'timeout';

export interface ShareState {
  phase: SharePhase;
  message: string;
}

export const idleShare: ShareState = {
  phase: 'idle',
  message: '只分享公开内容，不会发送未解锁内容或您的登录信息。',
};
export const publicShareUnavailable = '这条内容暂不能分享到微信；私密或未解锁内容不会被发送。';
const unanswered = '还没收到微信的确认，请回到微信查看；不会自动重发。';

const PREPARATION_MS = 15_000;
const ANSWER_MS = 120_000;

export interface WechatPublicShareOptions {
  port?: WechatSharePort;
  loadCard: (signal: AbortSignal) => Promise<PublicShareCard | null>;
  newTransaction: () => string;
  isCurrent: () => boolean;
  onChange: (state: ShareState) => void;
  now: () => number;
  /** Starts a one-shot timer and answers what cancels it. */
  schedule: (callback: () => void, ms: number) => () => void;
}

interface Pending {
  transaction: string;
  scene: WechatScene;
  deadline: number;
  stopWaiting: () => void;
}

/** Sends one public card at a time to WeChat, for as long as the share sheet is open. Nothing is sent twice. */
export function createWechatPublicShare(options: WechatPublicShareOptions) {
  const { port, loadCard, newTransaction, onChange, now, schedule } = options;
  const used = new Set<string>();
  let disposed = false;
  let busy = false;
  let pending: Pending | null = null;
  let running = new AbortController();

  const isCurrent = () => !disposed && options.isCurrent();
  const show = (phase: SharePhase, message: string) => {
    if (isCurrent()) onChange({ phase, message });
  };

  function clearPending(): void {
    if (!pending) return;
    const { transaction, stopWaiting } = pending;
    pending = null;
    stopWaiting();
    void (async () => port?.clear(transaction))().catch(() => {});
  }

  /** Ends the attempt; whatever of it arrives later is ignored. */
  function settle(phase: SharePhase, message: string): void {
    clearPending();
    running.abort();
    busy = false;
    show(phase, message);
  }

  function expect(transaction: string, scene: WechatScene): void {
    const stopWaiting = schedule(() => {
      if (pending?.transaction === transaction) settle('timeout', unanswered);
    }, ANSWER_MS);
    pending = { transaction, scene, deadline: now() + ANSWER_MS, stopWaiting };
  }

  async function attempt(
    sharing: WechatSharePort,
    scene: WechatScene,
    isWanted: () => boolean,
    signal: AbortSignal,
  ) {
    const report = await sharing.inspect();
    if (!isWanted()) return;
    const obstacle = wechatShareReadiness(report, scene);
    if (obstacle) return show('unavailable', obstacle);
    const card = await loadCard(signal);
    if (!isWanted()) return;
    if (!card) return show('unavailable', publicShareUnavailable);
    const transaction = newTransaction();
    if (!isUuidV4(transaction) || used.has(transaction)) return show('unavailable', wechatShareUnavailable);

    used.add(transaction);
    expect(transaction, scene);
    show('waiting', '已请求打开微信，等待微信返回；不代表已发送。');
    const acknowledgement = await sharing.send({ ...card, transaction, scene });
    const isAccepted =
      isRecord(acknowledgement) &&
      acknowledgement.accepted === true &&
      acknowledgement.transaction === transaction;
    if (isCurrent() && pending?.transaction === transaction && !isAccepted) throw new Error('not accepted');
  }

  async function send(scene: WechatScene): Promise<void> {
    if (!isCurrent() || busy || pending || !['session', 'timeline'].includes(scene)) return;
    if (!port) return show('unavailable', wechatShareUnavailable);
    busy = true;
    const { signal } = (running = new AbortController());
    const isWanted = () => isCurrent() && !signal.aborted;
    const stopTimer = schedule(() => {
      if (!signal.aborted && !pending) settle('timeout', '分享准备超时，请稍后重试；不会自动发送。');
    }, PREPARATION_MS);
    show('checking', '正在准备微信分享…');

    try {
      await attempt(port, scene, isWanted, signal);
    } catch {
      if (isWanted()) settle('failed', '微信未能打开分享，请稍后重试；不会转用系统分享。');
    }
    stopTimer();
    if (!signal.aborted) busy = false;
  }

  const unsubscribe = port?.subscribe((event) => {
    if (!isCurrent() || !pending || !isRecord(event)) return;
    const { transaction, scene, code } = event;
    if (transaction !== pending.transaction || scene !== pending.scene || !isSafeInteger(code)) return;
    if (now() >= pending.deadline) settle('timeout', unanswered);
    else if (code === -2) settle('cancelled', '已取消微信分享。');
    else if (code === 0) settle('returned', '微信已返回，请在微信中确认实际分享情况。');
    else settle('failed', '微信分享未完成，请在微信中核对后重试。');
  });

  return {
    send,
    dispose(): void {
      disposed = true;
      clearPending();
      running.abort();
      unsubscribe?.();
    },
  };
}
