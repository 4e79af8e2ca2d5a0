import { createKeyedTurns } from '../../platform/keyedTurns';
import { untilRestart } from '../../platform/untilRestart';
import { FreeEntryIntentError } from '../messages/inputErrors';

/** What an operation holds while it runs. The same key in another space is another lock. */
export interface RecordLock {
  /** Whoever shares this object shares its locks. Without one, the whole app does. */
  storage?: object;
  space: string;
  key: string;
}

const createLocks = () => ({ held: new Map<string, Promise<void>>(), inTurn: createKeyedTurns() });
let locksByStorage = new WeakMap<object, ReturnType<typeof createLocks>>();
untilRestart({ clear: () => (locksByStorage = new WeakMap()) });
const wholeApp = {};

function find({ storage = wholeApp, space, key }: RecordLock) {
  const locks = locksByStorage.get(storage) ?? createLocks();
  locksByStorage.set(storage, locks);
  return { ...locks, name: JSON.stringify([space, key]) };
}

/** Whether an operation of `exclusive` or `whenIdle` is running. */
export function isHeld(lock: RecordLock): boolean {
  const { held, name } = find(lock);
  return held.has(name);
}

async function hold<T>(lock: RecordLock, operation: () => Promise<T>): Promise<T> {
  const { held, name } = find(lock);
  let release = () => {};
  held.set(name, new Promise((resolve) => (release = resolve)));
  try {
    return await operation();
  } finally {
    held.delete(name);
    release();
  }
}

/** Runs one operation at a time on a record. A second one is refused: it was begun on what the first changes. */
export async function exclusive<T>(
  lock: RecordLock,
  refusal: () => Error,
  operation: () => Promise<T>,
): Promise<T> {
  if (isHeld(lock)) throw refusal();
  return hold(lock, operation);
}

/** `exclusive` for all the operations of a client. `check` throws once its caller is gone. */
export const oneAtATime =
  (lock: RecordLock, check: () => void, busy: () => Error) =>
  async <T>(operation: () => Promise<T>): Promise<T> => {
    check();
    return exclusive(lock, busy, operation);
  };

/** Takes the lock of `exclusive`, but waits for it. `check` throws once the one who waits is gone. */
export async function whenIdle<T>(
  lock: RecordLock,
  check: () => void,
  operation: () => Promise<T>,
): Promise<T> {
  const { held, name } = find(lock);
  check();
  // Another who waited may have taken the lock first.
  while (held.has(name)) {
    await held.get(name);
    check();
  }
  return hold(lock, operation);
}

/**
 * Runs the operations on a record one after the other, in the order asked for. The queue knows nothing of
 * `exclusive`, and an operation that waits for another in its own queue never ends.
 */
export function queued<T>(lock: RecordLock, operation: () => Promise<T>): Promise<T> {
  const { inTurn, name } = find(lock);
  return inTurn(name, operation);
}

/** All the app's free entries share these locks: joining, registering, claiming. */
const freeEntry = (key: string): RecordLock => ({ space: 'free entry', key });

/** Runs one free entry at a time under a key; a second one is refused at once. */
export function exclusiveFreeEntry<T>(key: string, operation: () => Promise<T>): Promise<T> {
  const busy = () => new FreeEntryIntentError('原操作仍在处理中，请勿重复提交');
  return exclusive(freeEntry(key), busy, operation);
}

export function requireCurrentFreeEntry(isCurrent: () => boolean): void {
  if (!isCurrent()) throw new FreeEntryIntentError('账号、页面或前后台状态已变化，请查询原记录');
}

/** A read waits for the free entry that is running, where a write would be refused. */
export function readFreeEntryWhenIdle<T>(
  key: string,
  isCurrent: () => boolean,
  operation: () => Promise<T>,
): Promise<T> {
  return whenIdle(freeEntry(key), () => requireCurrentFreeEntry(isCurrent), operation);
}
