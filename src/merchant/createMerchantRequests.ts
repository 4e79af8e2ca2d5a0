import { fieldsOf } from '../core/request/apiError';
import { type ClientContext, ONCE_AND_FRESH, scopedRequest, type Send } from '../core/request/scopedRequest';
import { holdsActively, requireRight, type Right } from '../core/session/requireRight';

export interface MerchantRequestPorts extends ClientContext {
  accountId: string;
  communityId: string;
  /** The token on the phone now. A client that is given this reports a 401 only while that is its own. */
  currentToken?: () => Promise<string | null> | string | null;
}

/** Each client has sentences of its own. */
export interface MerchantRequestRules {
  /** The caller is gone: no token, another account, community or stay, or an aborted signal. */
  stale: () => Error;
  denied: () => Error;
  /** The management of finances, unless another right is given. */
  right?: Right;
  /** With this error, `bracketed` refuses a context version that has changed during the read. */
  changed?: () => Error;
}

export type MerchantRequests = ReturnType<typeof createMerchantRequests>;

/** The requests of a merchant's client: each sent once, past every cache, and only while the caller is there. */
export function createMerchantRequests(ports: MerchantRequestPorts, rules: MerchantRequestRules) {
  const { token, request, currentToken } = ports;
  const { stale, denied, changed, right = holdsActively('finance.manage') } = rules;

  const isCurrent = (signal?: AbortSignal) => token !== '' && ports.isCurrent() && !signal?.aborted;
  function check(signal?: AbortSignal): void {
    if (!isCurrent(signal)) throw stale();
  }

  async function isOwnSession(): Promise<boolean> {
    try {
      return !currentToken || (await currentToken()) === token;
    } catch {
      return false;
    }
  }

  const scoped = scopedRequest({ request, token, check, failureFirst: true }, ONCE_AND_FRESH);
  /** A failed request passes through as it is. */
  const send: Send = async (path, options) => {
    try {
      return await scoped(path, { method: 'GET', ...options });
    } catch (failure) {
      const hasExpired = fieldsOf(failure).status === 401 && (await isOwnSession());
      if (hasExpired && isCurrent(options?.signal)) ports.onSessionExpired?.();
      throw failure;
    }
  };

  const requireAccess = (signal?: AbortSignal) => requireRight(send, ports, right, denied, { signal });

  /** Hands out what was read only if the right held before and after. */
  async function bracketed<T>(signal: AbortSignal | undefined, read: () => Promise<T>): Promise<T> {
    const before = await requireAccess(signal);
    const value = await read();
    const after = await requireAccess(signal);
    if (changed && after.contextVersion !== before.contextVersion) throw changed();
    return value;
  }

  return { isCurrent, check, send, requireAccess, bracketed };
}
