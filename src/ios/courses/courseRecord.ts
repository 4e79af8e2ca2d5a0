import { API_URL } from '../../core/api';
import { queued } from '../../core/journal/exclusive';
import { keySlug } from '../../core/journal/keySpellings';
import { isSafeInteger, type JsonRecord, recordOf } from '../../core/json';
import { accountScopedKey } from '../../core/session/accountKeys';
import { secureStore } from '../../platform/secureStore';
import { ensure } from './editor/model/ensure';

export interface CoursePlace {
  accountId: string;
  communityId: string;
  courseId: string;
}

export type CourseRecord<Content> = { identity: string; revision: number } & Content;

interface RecordKind<Content> {
  prefix: string;
  maxLength: number;
  sentences: Record<'unreadable' | 'foreign' | 'changed' | 'tooLarge', string>;
  readContent: (stored: JsonRecord) => Content;
}

/** What the phone keeps of one kind for an account and a course. A save that rests on an older read fails. */
export function courseRecord<Content>(
  { accountId, communityId, courseId }: CoursePlace,
  { prefix, maxLength, sentences, readContent }: RecordKind<Content>,
) {
  const identity = JSON.stringify([API_URL, accountId, communityId, courseId]);
  const key = accountScopedKey(prefix + keySlug(identity), accountId);
  const lock = { space: 'course record', key };

  async function read(): Promise<CourseRecord<Content> | null> {
    const text = await secureStore.read(key);
    if (text === null) return null;
    ensure(text !== '' && text.length <= maxLength, sentences.unreadable);
    const stored = recordOf(JSON.parse(text));
    // Two identities can be spelled as the same key.
    ensure(stored.identity === identity && isSafeInteger(stored.revision, 1), sentences.foreign);
    return { identity, revision: stored.revision, ...readContent(stored) };
  }

  return {
    // A screen that comes back must see the save that it left under way.
    read: () => queued(lock, read),
    save: (
      expectedRevision: number | null,
      isCurrent: () => boolean,
      next: (stored: Content | null) => Content,
    ) =>
      queued(lock, async (): Promise<CourseRecord<Content>> => {
        const stored = await read();
        ensure(isCurrent() && (stored?.revision ?? null) === expectedRevision, sentences.changed);
        const record = { identity, revision: (expectedRevision ?? 0) + 1, ...next(stored) };
        const text = JSON.stringify(record);
        ensure(text.length <= maxLength, sentences.tooLarge);
        await secureStore.write(key, text, 'whenUnlockedThisDeviceOnly');
        return record;
      }),
  };
}
