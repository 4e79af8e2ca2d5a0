/*
 * Keeps the reviews of one account, in one community on one server, as a checked record in text
 * storage. A review enters through `stage` before its request and moves to the history through
 * `finish` once an outcome is known. Both read the whole record, change a copy and write it back,
 * so two writers at once could lose an entry. Records in the older format are read alongside, but
 * not written.
 */
import { isStorageId, nativeEntityId } from '../../core/ids';
import { createTypedRecord } from '../../core/journal/journalRecord';
import { isSameJsonText } from '../../core/json';
import { UserInputError } from '../../core/messages/inputErrors';
import { publishApiOrigin } from '../../core/session/publishStorage';
import type { TextStorage } from '../../core/session/sessionStorage';
import type { JoinApplication } from '../membership/joinApplication';
import {
  intentOf,
  isDecidedVersion,
  type JoinReviewHistoryEntry,
  type JoinReviewIntent,
  type JoinReviewJournal,
  journalOf,
  type LegacyJoinReviewItem,
  legacyRecordOf,
  type ReadApplication,
  type UnconfirmedReview,
} from './joinReviewRecords';

export interface JoinReviewJournalOptions {
  accountId: string;
  communityId: string;
  apiUrl: string;
  storage: TextStorage;
  /** Throws once the caller is gone. */
  current: () => void;
  parse: ReadApplication;
}

/**
 * Counts unconfirmed reviews, not the history. With 100 staged the next is refused until one of
 * them is finished.
 */
const MAX_STAGED = 100;

const damaged = () => new UserInputError('本机审核记录无法核对，已保留；请勿重复审核');

/**
 * Both keys are built from this, so an account id unfit for storage is refused before anything is
 * read.
 */
function ownerOf(accountId: string, communityId: string): string {
  if (!isStorageId(accountId)) throw damaged();
  return `${accountId}.${nativeEntityId(communityId)}`;
}

export const joinReviewLegacyKey = (accountId: string, communityId: string): string =>
  `join-review.v1.${ownerOf(accountId, communityId)}`;

export function joinReviewScopedKey(accountId: string, communityId: string, apiUrl: string): string {
  const owner = ownerOf(accountId, communityId);
  if (!publishApiOrigin(apiUrl).startsWith('https://')) throw damaged();
  return `join-review.v2.${encodeURIComponent(apiUrl)}.${owner}`;
}

/** One manager's reviews in one community. It has no lock: the client lets one writer in at a time. */
export function createJoinReviewJournal(options: JoinReviewJournalOptions) {
  const { accountId, communityId, apiUrl, storage, current: check, parse } = options;
  const key = joinReviewScopedKey(accountId, communityId, apiUrl);
  // These values are also saved inside the record and compared on reading, so text copied under
  // another owner's key is refused.
  const owner = { accountId, apiUrl, apiOrigin: publishApiOrigin(apiUrl), communityId };
  const kept = { storage, check, damaged, unsaved: damaged };
  const record = createTypedRecord({ ...kept, key, shape: journalOf(owner, parse) });
  const legacyRecord = createTypedRecord({
    ...kept,
    key: joinReviewLegacyKey(accountId, communityId),
    shape: legacyRecordOf(owner),
  });
  const checked = (intent: JoinReviewIntent) => intentOf(parse).require(intent, damaged);

  // With nothing stored yet, an empty journal stands in; it is saved with the first `stage`.
  const read = async (): Promise<JoinReviewJournal> =>
    (await record.read()) ?? { version: 2, ...owner, items: [], history: [] };

  // The mark is added on reading and isn't part of the stored item, whose shape refuses unknown
  // fields.
  const legacy = async (): Promise<LegacyJoinReviewItem[]> =>
    (await legacyRecord.read())?.items.map((item) => ({ ...item, legacy: true })) ?? [];

  async function write(journal: JoinReviewJournal): Promise<void> {
    try {
      await record.write(journal);
    } catch (failure) {
      // A caller who is gone gets that error first. Messages meant for the user pass unchanged,
      // and other storage failures become one that says nothing more was submitted.
      check();
      if (failure instanceof UserInputError) throw failure;
      throw new UserInputError('本机审核记录未能保存，本次未继续提交');
    }
  }

  return {
    key,
    read,
    legacy,
    pending: async (): Promise<UnconfirmedReview[]> => [...(await legacy()), ...(await read()).items],

    async stage(intent: JoinReviewIntent): Promise<void> {
      const journal = await read();
      // The two records have separate shapes, so neither notices an id held by the other. This
      // test keeps an older review from being staged again.
      const isLegacy = (await legacy()).some(({ id }) => id === intent.id);
      if (isLegacy || journal.items.length >= MAX_STAGED) throw damaged();
      // The record's shape refuses an application that it holds already.
      await write({ ...journal, items: [...journal.items, checked(intent)] });
    },

    async finish(
      intent: JoinReviewIntent,
      current: JoinApplication,
      source: JoinReviewHistoryEntry['source'],
    ): Promise<void> {
      const journal = await read();
      const staged = journal.items.find(({ id }) => id === intent.id);
      // The same id isn't enough: a different decision or reason also fails, so an outcome can't
      // be filed under another intent.
      const isSame = staged && isSameJsonText(staged, checked(intent));
      if (!isSame || !isDecidedVersion(current, staged.original)) throw damaged();
      // One write removes the intent and adds the history entry. In two steps, a failure between
      // them could lose the review or list its id twice, which the shape refuses.
      await write({
        ...journal,
        items: journal.items.filter((other) => other !== staged),
        history: [...journal.history, { original: staged, current, source }],
      });
    },
  };
}
