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
export interface PaidAttachmentEntry extends Omit<Checked<typeof journalEntry>, 'phase'> {
  /** One that's `sent` has left with a post whose outcome is open, so no other may have it. */
  phase: 'init_unknown' | 'upload_pending' | 'ready' | 'sent';
}

export const attachmentIdsOf = (entries: readonly PaidAttachmentEntry[]): string[] =>
  entries.flatMap(({ attachmentId }) => attachmentId ?? []);

export const isUploaded = ({ phase }: Pick<PaidAttachmentEntry, 'phase'>): boolean =>
  phase === 'ready' || phase === 'sent';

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
  const damaged = refusal('本机附件记录暂时无法确认，请保留记录并联系管理员');
  const rules = { storage, check, damaged, unsaved: null };
  const record = createTypedRecord({
    ...rules,
    key: paidAttachmentJournalKey(owner),
    shape: journalOf(owner),
  });
  // Beside the journal, which other versions of the app read strictly.
  const sent = createTypedRecord({
    ...rules,
    key: `paid-attachments-sent.v1.${accountId}.${communityId}`,
    shape: is.list(isUuidText, 0, MAX_ATTACHMENTS),
  });

  async function load(): Promise<PaidAttachmentEntry[]> {
    const entries = (await record.read())?.entries ?? [];
    const sentIds = entries.length > 0 && (await sent.read());
    if (!sentIds) return entries;
    const hasLeft = (id: string | null) => id !== null && sentIds.includes(id);
    return entries.map((entry) => (hasLeft(entry.attachmentId) ? { ...entry, phase: 'sent' } : entry));
  }

  return {
    load,
    async save(entries: readonly PaidAttachmentEntry[]): Promise<void> {
      const stored = entries.map((entry) => ({
        ...entry,
        phase: entry.phase === 'sent' ? ('ready' as const) : entry.phase,
      }));
      await record.write({ version: 1, accountId, communityId, entries: stored });
    },
    async markSent(ids: readonly string[]): Promise<void> {
      const entries = await load();
      const isSent = ({ attachmentId, phase }: PaidAttachmentEntry) =>
        phase === 'sent' || (attachmentId !== null && ids.includes(attachmentId));
      await sent.write(attachmentIdsOf(entries.filter(isSent)));
    },
  };
}
