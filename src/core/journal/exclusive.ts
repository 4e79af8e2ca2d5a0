import { FreeEntryIntentError } from '../messages/inputErrors';

/** What an operation holds while it runs. The same key in another space is another lock. */
export interface RecordLock {
  /** Whoever shares this object shares its locks. */
  storage: object;
  space: string;
  key: string;
}

const held = new WeakMap<object, Set<string>>();

/** Runs one operation at a time on a record. A second one is refused: it was begun on what the first changes. */
export async function exclusive<T>(
  { storage, space, key }: RecordLock,
  refusal: () => Error,
  operation: () => Promise<T>,
): Promise<T> {
  const locks = held.get(storage) ?? new Set();
  held.set(storage, locks);
  const lock = `${space} ${key}`;
  if (locks.has(lock)) throw refusal();
  locks.add(lock);
  try {
    return await operation();
  } finally {
    locks.delete(lock);
  }
}

/** Shared by all the app's free entries: joining, registering, claiming. */
const entries = {};

/** Runs one free entry at a time under a key; a second one is refused at once. */
export function exclusiveFreeEntry<T>(key: string, operation: () => Promise<T>): Promise<T> {
  const busy = () => new FreeEntryIntentError('原操作仍在处理中，请勿重复提交');
  return exclusive({ storage: entries, space: 'free entry', key }, busy, operation);
}
