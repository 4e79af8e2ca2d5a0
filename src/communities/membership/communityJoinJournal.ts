/*
 * Keeps one envelope for an account, a server and a community, with the latest attempt as `active`
 * and the ended ones before it in `history`. A change reads the envelope, compares it with what
 * the caller holds and has `save` write a whole new one. An attempt is recorded as unknown before
 * it is sent, and `acknowledge` or `reject` ends it afterwards. Reading and writing take no lock
 * themselves; a caller that needs both undisturbed runs them inside `exclusive`.
 */
import { freeEntryId } from '../../core/ids';
import { exclusiveFreeEntry } from '../../core/journal/exclusive';
import { createJournalRecord } from '../../core/journal/journalRecord';
import { isSameJsonText } from '../../core/json';
import { FreeEntryIntentError } from '../../core/messages/inputErrors';
import type { TextStorage } from '../../core/session/sessionStorage';
import {
  checkJoinEnvelope,
  isDefiniteRejection,
  type JoinAttempt,
  type JoinEnvelope,
  type JoinJournalRecord,
  type JoinReceipt,
  readJoinEnvelope,
  unverifiableJoin,
} from './joinJournalRecord';
import { type JoinRecordOwner, joinStorageKey } from './joinStorageKey';

export interface JoinJournalOptions extends JoinRecordOwner {
  storage: TextStorage;
  isCurrent: () => boolean;
  /** A fresh UUID, or "" when there is none to be had. */
  newId: () => string;
}

export type CommunityJoinJournal = ReturnType<typeof createCommunityJoinJournal>;

/**
 * What this phone has sent to join a community, or to apply. An attempt whose answer never came stays
 * "unknown" for good and blocks the next one: nobody can tell whether it arrived.
 */
export function createCommunityJoinJournal(options: JoinJournalOptions) {
  const { accountId, apiUrl, storage, isCurrent, newId } = options;
  // Runs while the journal is being made, so an owner that yields no key throws here and no
  // journal comes about.
  const key = joinStorageKey('community-join.v1', options, unverifiableJoin);
  const owner = { accountId, apiUrl, communityId: freeEntryId(options.communityId) };
  const check = () => {
    if (!isCurrent()) throw new FreeEntryIntentError('账号、社群或页面状态已变化，原入群记录已保留');
  };
  const unsaved = () => new FreeEntryIntentError('原入群记录未能可靠保存，本次不再提交；请保留记录并核对');
  const stored = createJournalRecord({ storage, key, check, unsaved });
  // Set once a record has been seen or written. From then on an empty store is a loss, not a first
  // use.
  let hasRecord = false;

  async function read(): Promise<JoinEnvelope> {
    // Stands before the `try`, because the `catch` replaces whatever it gets and would hide the
    // sentence about the changed page.
    check();
    try {
      const text = await stored.read();
      if (text === null && !hasRecord) return { version: 2, active: null, history: [] };
      // Set before the text is parsed, so an unreadable record counts as seen too. A vanished one
      // goes to the reader as an empty text and fails there.
      hasRecord = true;
      return readJoinEnvelope(text ?? '', owner);
    } catch {
      throw unverifiableJoin();
    }
  }

  async function save(
    active: JoinJournalRecord,
    history: readonly JoinJournalRecord[],
  ): Promise<JoinJournalRecord> {
    check();
    // The new envelope is checked before the write, so one that breaks the rules leaves the stored
    // text untouched.
    const text = JSON.stringify(checkJoinEnvelope({ version: 2, active, history }, owner));
    try {
      await stored.write(text);
    } catch {
      throw unsaved();
    }
    hasRecord = true;
    return active;
  }

  // Takes the four fields of the attempt by name, so nothing else the caller passes gets stored.
  // An unusable id throws here, before anything is written.
  function create({ kind, agreementAccepted, agreement, message }: JoinAttempt): JoinJournalRecord {
    return {
      kind,
      agreementAccepted,
      agreement,
      message,
      version: 1,
      ...owner,
      operationId: freeEntryId(newId()),
      createdAt: new Date().toISOString(),
      phase: 'unknown',
      receipt: null,
    };
  }

  async function finish(
    record: JoinJournalRecord,
    phase: 'acknowledged' | 'rejected',
    receipt: JoinReceipt | { status: number },
  ): Promise<JoinJournalRecord> {
    const { active, history } = await read();
    // Only the attempt that is still active, unknown and equal to the caller's copy can end. That
    // stops a second ending, and one meant for an earlier attempt.
    if (active?.phase !== 'unknown' || !isSameJsonText(active, record)) {
      throw unverifiableJoin();
    }
    return save({ ...active, phase, receipt }, history);
  }

  return {
    key,
    /** The latest attempt. */
    read: async () => (await read()).active,
    /** The attempts before it, the oldest first. */
    history: async () => (await read()).history,

    async exclusive<T>(task: () => Promise<T>): Promise<T> {
      check();
      return exclusiveFreeEntry(key, task);
    },

    async begin(attempt: JoinAttempt): Promise<JoinJournalRecord> {
      const { active, history } = await read();
      // An ended attempt blocks this as well; going on from it takes `beginNew` with its id.
      if (active) throw new FreeEntryIntentError('本机已有原入群请求，请核对原记录后明确发起新意图');
      return save(create(attempt), history);
    },

    async beginNew(previousId: string, attempt: JoinAttempt): Promise<JoinJournalRecord> {
      const { active, history } = await read();
      // Without an active attempt the id is undefined and differs too, so there is always an ended
      // one to move into the history.
      if (active?.operationId !== previousId || active.phase === 'unknown') {
        throw new FreeEntryIntentError('原请求尚未明确结束，不能发起新的入群意图');
      }
      return save(create(attempt), [...history, active]);
    },

    // Picks the two fields because a caller's receipt may carry more, such as the community, which
    // must not get into the record.
    acknowledge: (record: JoinJournalRecord, { outcome, applicationId }: JoinReceipt) =>
      finish(record, 'acknowledged', { outcome, applicationId }),

    /** Answers null, with the record as it was, when the server may still have taken the request. */
    reject: async (record: JoinJournalRecord, status: unknown) =>
      isDefiniteRejection(status) ? finish(record, 'rejected', { status }) : null,
  };
}
