import { NonpaymentInputError } from '../messages/inputErrors';
import type { ApiRequest, ApiRequestOptions } from './apiClient';
import { fieldsOf } from './apiError';

/** What the clients of one screen and session are made with. */
export interface ClientContext {
  token: string;
  request: ApiRequest;
  /** Whether account, session, community, screen and foreground are still those that the client was made for. */
  isCurrent: () => boolean;
  /** A client that is given this reports an expired session itself. */
  onSessionExpired?: () => void;
}

export interface RequestRules extends Pick<ClientContext, 'request' | 'onSessionExpired'> {
  /** Someone who isn't signed in has no token. */
  token?: string;
  /** Throws once the caller is gone: another account, session or screen, or a cancelled request. */
  check: (signal?: AbortSignal) => void;
  /** After a failed request, someone who is gone hears of the failure and not that they are gone. */
  failureFirst?: boolean;
}

/** The options of a read that must come from the server itself. */
export const uncached = { cache: 'no-store', headers: { 'Cache-Control': 'no-store' } } as const;

export type Send = (path: string, options?: ApiRequestOptions) => Promise<unknown>;

/**
 * The requests of a caller who may be gone before the answer comes: it's dropped then, and an expired session
 * isn't reported, because by now it may be another one's. All of them have the `fixed` options.
 */
export function scopedRequest(rules: RequestRules, fixed: ApiRequestOptions = {}): Send {
  const { request, token, check, onSessionExpired, failureFirst = false } = rules;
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

export interface NonpaymentScope extends Omit<ClientContext, 'onSessionExpired'> {
  accountId: string;
}

/** The requests of what costs nothing. Each is sent once. */
export function scopedNonpaymentRequest({ accountId, token, isCurrent, request }: NonpaymentScope): Send {
  const check = () => {
    if (!accountId || !token || !isCurrent()) throw new NonpaymentInputError('账号或页面已变化，请重新进入');
  };
  return scopedRequest({ request, token, check, failureFirst: true }, { retryCount: 0 });
}

/** The requests of whatever is sold. They go out only with the token that they were made for. */
export function createScopedPaidPostRequest({ isCurrent, ...session }: ClientContext) {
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
