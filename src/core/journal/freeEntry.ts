import { isUuidText } from '../ids';
import { FreeEntryIntentError } from '../messages/freeEntryIntentError';
import { exclusive } from './singleFlight';

/** The lower-case form in which the records of free entries hold an identifier. */
export function freeEntryId(value: unknown): string {
  if (!isUuidText(value)) throw new FreeEntryIntentError('原记录标识不可验证，请重新进入核对');
  return value.toLowerCase();
}

/** Shared by all the app's free entries: joining, registering, claiming. */
const entries = {};

/** Runs one free entry at a time under a key; a second one is refused at once. */
export function exclusiveFreeEntry<T>(key: string, operation: () => Promise<T>): Promise<T> {
  const busy = () => new FreeEntryIntentError('原操作仍在处理中，请勿重复提交');
  return exclusive({ storage: entries, space: 'free entry', key }, busy, operation);
}
