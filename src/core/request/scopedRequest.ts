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

/** The options of a request that is sent once, past every cache, by a caller who deals with a 401 itself. */
export const ONCE_AND_FRESH = { retryCount: 0, cache: 'no-store', suppressSessionExpiry: true } as const;

export type Send = (path: string, options?: ApiRequestOptions) => Promise<unknown>;

export const postJson = (send: Send, path: string, body: object): Promise<unknown> =>
  send(path, { method: 'POST', body: JSON.stringify(body) });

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

function nonpaymentRules({ accountId, token, isCurrent, request }: NonpaymentScope): RequestRules {
  const check = () => {
    if (!accountId || !token || !isCurrent()) throw new NonpaymentInputError('账号或页面已变化，请重新进入');
  };
  return { request, token, check, failureFirst: true };
}

/** The requests of what costs nothing. Each is sent once. */
export const scopedNonpaymentRequest = (scope: NonpaymentScope): Send =>
  scopedRequest(nonpaymentRules(scope), { retryCount: 0 });

/** The same past every cache. Only the scope hears of an expired session. */
export const scopedFreshRequest = (scope: NonpaymentScope & ClientContext): Send =>
  scopedRequest({ ...nonpaymentRules(scope), onSessionExpired: scope.onSessionExpired }, ONCE_AND_FRESH);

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
