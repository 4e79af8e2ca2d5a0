import { fieldsOf } from '../request/apiError';

export interface RequestScope {
  /** Throws once the caller is gone: another account, session or screen, or a cancelled operation. */
  check: () => void;
  onSessionExpired?: () => void;
  /** After a failed request, someone who is gone hears of the failure and not that they are gone. */
  failureFirst?: boolean;
}

/**
 * Sends for a caller who may be gone before the answer comes: it's dropped then, and an expired session isn't
 * reported, because by now it may be another one's.
 */
export async function scopedRequest<T>(scope: RequestScope, send: () => Promise<T>): Promise<T> {
  const { check, onSessionExpired, failureFirst = false } = scope;
  check();
  let reply: T;
  try {
    reply = await send();
  } catch (failure) {
    try {
      check();
    } catch (gone) {
      throw failureFirst ? failure : gone;
    }
    if (fieldsOf(failure).status === 401) onSessionExpired?.();
    throw failure;
  }
  check();
  return reply;
}
