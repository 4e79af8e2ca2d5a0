/*
 * Defines how one kind of record is kept on the device for an account and a course, and leaves the
 * storage itself to deviceSlot. A caller supplies what differs between kinds: the prefix, the size
 * limit, the sentences and the reading of the content. Each record carries its identity and a
 * revision, and a save names the revision it rests on.
 */
import { API_URL } from '../../core/api';
import { ensure } from '../../core/ensure';
import { keySlug } from '../../core/journal/keySpellings';
import { isSafeInteger, type JsonRecord } from '../../core/json';
import { accountScopedKey } from '../../core/session/accountKeys';
import { deviceSlot } from '../deviceSlot';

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
  // The API address is part of the identity, so records made against two servers aren't taken for
  // each other.
  const identity = JSON.stringify([API_URL, accountId, communityId, courseId]);
  const { read, write } = deviceSlot<CourseRecord<Content>>({
    parts: [identity],
    key: accountScopedKey(prefix + keySlug(identity), accountId),
    maxLength,
    sentences: { ...sentences, unavailable: sentences.unreadable },
    readRecord(stored) {
      // Two identities can be spelled as the same key.
      ensure(stored.identity === identity && isSafeInteger(stored.revision, 1), sentences.foreign);
      return { identity, revision: stored.revision, ...readContent(stored) };
    },
  });

  return {
    read,
    // A null expectedRevision becomes 0, which can't match a stored record, since readRecord
    // accepts revisions from 1 on.
    save: (
      expectedRevision: number | null,
      isCurrent: () => boolean,
      next: (stored: Content | null) => Content,
    ) =>
      write([expectedRevision ?? 0, isCurrent], (stored, revision) => ({
        identity,
        revision,
        ...next(stored),
      })),
  };
}
