import { areDistinct } from '../../core/areDistinct';
import { isUuidText } from '../../core/ids';
import { createTypedRecord } from '../../core/journal/journalRecord';
import { refusal } from '../../core/messages/inputErrors';
import type { TextStorage } from '../../core/session/sessionStorage';
import { type Checked, is } from '../../core/shape';
import { MAX_ATTACHMENTS } from '../../social/paid/paidAttachments';
import { isAttachable } from './attachmentFileRules';

export interface JournalOwner {
  accountId: string;
  communityId: string;
}

const journalEntry = is
  .exact({
    localId: isUuidText,
    fileName: is.string,
    mimeType: is.string,
    byteSize: is.integer(),
    fingerprint: is.string,
    attachmentId: is.nullable(isUuidText),
    phase: is.oneOf(['init_unknown', 'upload_pending', 'ready']),
  })
  .where(isAttachable)
  .where(({ phase, attachmentId }) => (phase === 'init_unknown') === (attachmentId === null));

/** A private file on its way to a post. Its address on the phone isn't kept, so its bytes leave only once. */
export type PaidAttachmentEntry = Checked<typeof journalEntry>;

export const attachmentIdsOf = (entries: readonly PaidAttachmentEntry[]): string[] =>
  entries.flatMap(({ attachmentId }) => attachmentId ?? []);

export const areAllReady = (entries: readonly PaidAttachmentEntry[]): boolean =>
  entries.every(({ phase }) => phase === 'ready');

const journalOf = ({ accountId, communityId }: JournalOwner) =>
  is.exact({
    version: is.equal(1),
    accountId: is.equal(accountId),
    communityId: is.equal(communityId),
    entries: is
      .list(journalEntry, 0, MAX_ATTACHMENTS)
      .where((entries) => areDistinct(entries.map(({ localId }) => localId)))
      .where((entries) => areDistinct(attachmentIdsOf(entries))),
  });

export const paidAttachmentJournalKey = ({ accountId, communityId }: JournalOwner): string =>
  `paid-attachments.v1.${accountId}.${communityId}`;

/** The private files of one account in one community that no post carries yet. */
export function openPaidAttachmentJournal(storage: TextStorage, owner: JournalOwner, check: () => void) {
  const { accountId, communityId } = owner;
  const record = createTypedRecord({
    storage,
    key: paidAttachmentJournalKey(owner),
    shape: journalOf(owner),
    check,
    damaged: refusal('本机附件记录暂时无法确认，请保留记录并联系管理员'),
    unsaved: null,
  });
  return {
    load: async (): Promise<PaidAttachmentEntry[]> => (await record.read())?.entries ?? [],
    async save(entries: PaidAttachmentEntry[]): Promise<void> {
      await record.write({ version: 1, accountId, communityId, entries });
    },
  };
}
