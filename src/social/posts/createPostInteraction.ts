import { createViewState } from '../../core/createViewState';
import { isRecord, isSafeInteger, recordOf } from '../../core/json';
import { mobileErrorMessage } from '../../core/messages/mobileErrorMessage';
import type { ApiRequest } from '../../core/request/apiClient';
import { fieldsOf } from '../../core/request/apiError';
import { ONCE_AND_FRESH } from '../../core/request/scopedRequest';
import { isCertainRefusal, verifyPostState, verifySocialToggle } from './verifyPost';

export interface InteractionKind {
  path: 'like' | 'save';
  word: string;
  flag: 'likedByMe' | 'savedByMe';
  count: 'likeCount' | 'saveCount';
  /** Some servers leave the number of saves out. */
  countIsOptional: boolean;
}

export const LIKE: InteractionKind = {
  path: 'like',
  word: '点赞',
  flag: 'likedByMe',
  count: 'likeCount',
  countIsOptional: false,
};
export const SAVE: InteractionKind = {
  path: 'save',
  word: '收藏',
  flag: 'savedByMe',
  count: 'saveCount',
  countIsOptional: true,
};

export interface InteractionSnapshot {
  /** Absent while nobody has asked the server. */
  value?: boolean;
  count?: number;
  busy: boolean;
  /** The outcome of a toggle is unknown: the next one only reads. */
  needsReview: boolean;
}

export interface InteractionPorts {
  request: ApiRequest;
  onSessionExpired: () => void;
}

export type PostInteraction = ReturnType<typeof createPostInteraction>;

const UNKNOWN: InteractionSnapshot = {
  value: undefined,
  count: undefined,
  busy: false,
  needsReview: false,
};

/**
 * Whether one member likes, or has saved, one post. A toggle on the server turns whatever stands there, so it's
 * sent only when the server stands where the member sees it, and the post is read again afterwards.
 */
export function createPostInteraction(
  kind: InteractionKind,
  token: string,
  postId: string,
  { request, onSessionExpired }: InteractionPorts,
) {
  const { word, flag } = kind;
  const path = `/posts/${encodeURIComponent(postId)}`;
  const { getSnapshot, subscribe, change } = createViewState(UNKNOWN);
  let watchers = 0;
  let revision = 0;
  let toggling = false;
  let running = new AbortController();
  let savedCount: number | undefined;

  /** The state that a post shows, or null when it can't be told. */
  function stateOf(post: unknown): { value: boolean; count?: number } | null {
    if (!isRecord(post)) return null;
    const value = post[flag];
    const count = post[kind.count];
    if (typeof value !== 'boolean') return null;
    if (isSafeInteger(count, 0)) return { value, count };
    return kind.countIsOptional && count === undefined ? { value } : null;
  }

  async function readPost(signal: AbortSignal, expected?: boolean) {
    const post = await request(path, { signal, ...ONCE_AND_FRESH }, token);
    const state = stateOf(post);
    if (!state) throw new Error(`${word}状态未确认，请重新核对`);
    verifyPostState(post, postId, flag, expected ?? state.value);
    return state;
  }

  function sendToggle(signal: AbortSignal): Promise<unknown> {
    const options = { method: 'POST', signal, retryCount: 0, suppressSessionExpiry: true };
    return request(`${path}/${kind.path}`, options, token);
  }

  function checkedCount(answer: unknown, expected: boolean): number {
    verifySocialToggle(answer, expected);
    const { count } = recordOf(answer);
    if (!isSafeInteger(count)) throw new Error(`${word}计数未确认，请重新核对`);
    return count;
  }

  /** What keeps a toggle from being sent: the server stands elsewhere than the member sees. */
  function reasonToStop(before: InteractionSnapshot, value: boolean): string | null {
    if (before.needsReview) return `已核对当前${word}状态，请确认后再操作`;
    if (before.value === undefined) return value ? `当前已${word}，已核对` : null;
    return before.value === value ? null : `${word}状态已更新，请确认后再操作`;
  }

  async function toggle(isBound: () => boolean): Promise<string | undefined> {
    const before = getSnapshot();
    const isPossible = isBound() && token && postId && watchers > 0;
    if (!isPossible || before.busy || toggling) return undefined;
    const { signal } = (running = new AbortController());
    const isCurrent = () => !signal.aborted && isBound();
    let sent = false;
    let answered = false;
    toggling = true;
    revision += 1;
    change({ busy: true });

    try {
      const { value, count } = await readPost(signal);
      if (!isCurrent()) return undefined;
      change({ value, count: count ?? savedCount, needsReview: false });
      const reason = reasonToStop(before, value);
      if (reason) return reason;

      sent = true;
      const answer = await sendToggle(signal);
      if (!isCurrent()) return undefined;
      answered = true;
      const newCount = checkedCount(answer, !value);

      const after = await readPost(signal, !value);
      if (!isCurrent()) return undefined;
      if (kind.countIsOptional) savedCount = newCount;
      change({ value: !value, count: after.count ?? savedCount, needsReview: false });
      return value ? `已取消${word}` : `已${word}`;
    } catch (error) {
      if (!isCurrent()) return undefined;
      const { status } = fieldsOf(error);
      const isOpen = sent && (answered || !isCertainRefusal(error));
      const needsReview = before.needsReview || isOpen;
      change({ needsReview });
      if (status === 401) onSessionExpired();
      return mobileErrorMessage(
        error,
        needsReview ? `${word}结果尚未确认，请先核对状态，勿重复操作` : `${word}操作未完成，请稍后重试`,
      );
    } finally {
      toggling = false;
      if (!signal.aborted) {
        revision += 1;
        change({ busy: false, needsReview: getSnapshot().needsReview || (sent && !isBound()) });
      }
    }
  }

  return {
    getSnapshot,
    /** Rises with each toggle and each accepted read. */
    getRevision: () => revision,
    /** Takes over what a post shows, unless something newer has happened since `readSince` was noted. */
    accept(post: unknown, readSince: number): void {
      const state = stateOf(post);
      const isWanted = watchers > 0 && !getSnapshot().busy && revision === readSince;
      if (!state || !isWanted || recordOf(post).id !== postId) return;
      revision += 1;
      change({ value: state.value, count: state.count ?? savedCount, needsReview: false });
    },
    /** Answers the sentence to show, or nothing when nobody waits for it any more. */
    toggle,
    isWatched: () => watchers > 0,
    /** Whoever leaves last takes along what is known, and ends what runs. */
    subscribe(listener: () => void): () => void {
      const stop = subscribe(listener);
      watchers += 1;
      return () => {
        stop();
        watchers -= 1;
        if (watchers > 0) return;
        if (toggling) running.abort();
        revision += 1;
        savedCount = undefined;
        change(UNKNOWN);
      };
    },
  };
}
