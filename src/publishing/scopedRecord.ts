import { createTypedRecord, type TypedRecordOptions } from '../core/journal/journalRecord';
import type { PublishStorageScope } from '../core/session/publishStorage';

/** The JSON record of a publishing scope, which refuses everything while one of an earlier version lies there. */
export function scopedRecord<T>(
  { key, read, write, remove }: PublishStorageScope,
  options: Pick<TypedRecordOptions<T>, 'shape' | 'damaged' | 'check'>,
) {
  const storage = { read, write: (_key: string, text: string) => write(text), remove };
  return createTypedRecord({ ...options, storage, key, unsaved: null });
}
