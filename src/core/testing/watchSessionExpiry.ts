import { onTestFinished, vi } from 'vitest';

import { resetSessionExpiryNotification, setSessionExpiryHandler } from '../api';

/** Stands where the app listens for an expired session: a call of the answer would lead to sign-in. */
export function watchSessionExpiry() {
  const expired = vi.fn();
  resetSessionExpiryNotification();
  setSessionExpiryHandler(expired);
  onTestFinished(() => setSessionExpiryHandler(null));
  return expired;
}
