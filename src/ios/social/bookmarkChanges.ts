import { API_URL } from '../../core/api';
import { untilRestart } from '../../platform/untilRestart';

const listeners = untilRestart(new Set<{ key: string; notify: () => void }>());
const keyOf = (token: string, postId: string) => JSON.stringify([API_URL, token, postId]);

/** Tells of this session's saving or unsaving of the post on another screen. Answers what ends that. */
export function subscribeIOSBookmarkChange(token: string, postId: string, notify: () => void): () => void {
  const listener = { key: keyOf(token, postId), notify };
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

export function notifyIOSBookmarkChange(token: string, postId: string): void {
  const key = keyOf(token, postId);
  for (const listener of listeners) if (listener.key === key) listener.notify();
}
