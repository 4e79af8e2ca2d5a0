import type { ApiError } from './apiError';

export type SessionExpiryHandler = (error: ApiError) => void;

/** One notice for an expired session, however many requests learn of it, until it is armed again. */
export function createSessionExpiryNotice() {
  let handler: SessionExpiryHandler | null = null;
  let handlerToken: string | undefined;
  let notified = false;

  function raise(error: ApiError): void {
    if (notified) return;
    notified = true;
    handler?.(error);
  }

  return {
    /** With a token, only refusals of this very token count. Installing none arms the notice again. */
    setHandler(next: SessionExpiryHandler | null | undefined, token?: string): void {
      handler = next ?? null;
      handlerToken = next ? token : undefined;
      if (!next) notified = false;
    },
    rearm(): void {
      notified = false;
    },
    raise,
    /** A late refusal of an earlier account's token must not sign out the account that is in now. */
    refused(error: ApiError, token: string): void {
      if (handlerToken === undefined || handlerToken === token) raise(error);
    },
  };
}
