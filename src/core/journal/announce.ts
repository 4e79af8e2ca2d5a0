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
