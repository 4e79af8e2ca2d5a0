import { isRefusal } from '../request/apiError';
import type { TextStorage } from '../session/sessionStorage';

/**
 * Writes the first record of a request that leaves right after. If that fails, or the caller has gone by then, the
 * request doesn't leave, and a record of it would wait for its outcome for good.
 */
export async function announce<T>(storage: TextStorage, key: string, write: () => Promise<T>): Promise<T> {
  try {
    return await write();
  } catch (failure) {
    await storage.remove(key).catch(() => {});
    throw failure;
  }
}

export interface AnnouncedRequest<T> {
  write: () => Promise<unknown>;
  /** Fails with a refusal also when the caller has gone meanwhile. */
  send: () => Promise<T>;
  /** Undoes `write`, also for a caller who has gone. */
  takeBack: () => Promise<unknown>;
  /** Throws once the caller has gone, who then hears of nothing else. */
  check: () => void;
}

/** Writes a request down and sends it for the first time. If it can't leave, or is refused, it has begun nothing. */
export async function sendAnnounced<T>({ write, send, takeBack, check }: AnnouncedRequest<T>): Promise<T> {
  let hasLeft = false;
  try {
    await write();
    check();
    hasLeft = true;
    return await send();
  } catch (failure) {
    if (!hasLeft || isRefusal(failure)) await takeBack().catch(() => {});
    check();
    throw failure;
  }
}
