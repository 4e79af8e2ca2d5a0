import { NonpaymentInputError } from '../messages/inputErrors';
import type { ApiRequest, ApiRequestOptions } from './apiClient';
import { fieldsOf } from './apiError';

/** Whose requests they are, and how long their answers are wanted. */
export interface ClientScope {
  request: ApiRequest;
  /** Absent for a stranger. */
  token?: string;
  /** Throws once the caller is gone: another account, session or screen, or a cancelled request. */
  check: (signal?: AbortSignal) => void;
  /** With it the client reports an expired session itself. */
  onSessionExpired?: () => void;
  /** After a failed request, someone who is gone hears of the failure and not that they are gone. */
  failureFirst?: boolean;
}

/** For a read that must come from the server itself. */
export const uncached = { cache: 'no-store', headers: { 'Cache-Control': 'no-store' } } as const;

export type Send = (path: string, options?: ApiRequestOptions) => Promise<unknown>;

/**
 * The requests of a caller who may be gone before the answer comes: it's dropped then, and an expired session
 * isn't reported, because by now it may be another one's. All of them have the `fixed` options.
 */
export function scopedRequest(scope: ClientScope, fixed: ApiRequestOptions = {}): Send {
  const { request, token, check, onSessionExpired, failureFirst = false } = scope;
  const own = onSessionExpired ? { ...fixed, suppressSessionExpiry: true } : fixed;

  return async (path, options) => {
    const signal = options?.signal;
    check(signal);
    let reply: unknown;
    try {
      reply = await request(path, { ...options, ...own }, token);
    } catch (failure) {
      try {
        check(signal);
      } catch (gone) {
        throw failureFirst ? failure : gone;
      }
      if (fieldsOf(failure).status === 401) onSessionExpired?.();
      throw failure;
    }
    check(signal);
    return reply;
  };
}

export interface NonpaymentScope {
  accountId: string;
  token: string;
  /** Whether account, token, community, screen and foreground are still those of the caller. */
  isCurrent: () => boolean;
  request: ApiRequest;
}

/** The requests of what costs nothing. Each is sent once. */
export function scopedNonpaymentRequest({ accountId, token, isCurrent, request }: NonpaymentScope): Send {
  const check = () => {
    if (!accountId || !token || !isCurrent()) throw new NonpaymentInputError('账号或页面已变化，请重新进入');
  };
  return scopedRequest({ request, token, check, failureFirst: true }, { retryCount: 0 });
}

export interface PaidPostRequestContext {
  token: string;
  request: ApiRequest;
  /** Whether the screen and the session that made the context are still there. */
  isCurrent: () => boolean;
  onSessionExpired?: () => void;
}

/** The requests of whatever is sold. They go out only with the token that they were made for. */
export function createScopedPaidPostRequest({ isCurrent, ...session }: PaidPostRequestContext) {
  return (path: string, options: ApiRequestOptions, token: string): Promise<unknown> => {
    const check = (signal?: AbortSignal) => {
      if (!token || token !== session.token || !isCurrent()) {
        throw new Error('登录状态已变化，请重新进入内容');
      }
      if (signal?.aborted) throw new Error('操作已取消');
    };
    const send = scopedRequest({ ...session, check, failureFirst: true }, { suppressSessionExpiry: true });
    return send(path, options);
  };
}
