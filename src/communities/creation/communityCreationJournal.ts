import { API_URL } from '../../core/api';
import { queued } from '../../core/journal/exclusive';
import { createJournalRecord } from '../../core/journal/journalRecord';
import { dottedCodePoints } from '../../core/journal/keySpellings';
import { securePostDraftStorage as storage } from '../../core/session/sessionStorage';
import { is } from '../../core/shape';
import {
  barsCreation,
  type CommunityCreationDraft as Draft,
  type CommunityCreationOperation as Operation,
  communityCreationPayload,
  type CommunityCreationRecord,
  creationId,
  definiteCreationRejection,
  readCreationDraft,
  readCreationReceipt,
  readCreationRecord,
} from './creationRecord';

/**
 * A member's draft of a community and the one request to create it. The request has no key that the server
 * could know again, so this record is all that keeps it from being sent twice. It is never removed.
 */
export function communityCreationJournal(ownerUserId: string) {
  const accountId = creationId.require(ownerUserId, () => new Error('创建账号尚未确认'));
  const api = new URL(API_URL).href.replace(/\/$/, '');
  const key = `ztv_community_creation_legacy_v1_${dottedCodePoints(JSON.stringify([api, accountId]))}`;
  const unsaved = () => new Error('本机创建记录尚未保存，请勿提交');
  const stored = createJournalRecord({ storage, key, unsaved });
  const inTurn = <T>(operation: () => Promise<T>) => queued({ space: 'community creation', key }, operation);

  async function read(): Promise<CommunityCreationRecord | null> {
    const found = await stored.read();
    if (found === null) return null;
    const text = is.text(0, 40_000).require(found, () => new Error('本机创建记录无法读取'));
    return readCreationRecord(JSON.parse(text), api, accountId);
  }

  async function write(previous: CommunityCreationRecord | null, draft: Draft, operation: Operation | null) {
    const revision = (previous?.revision ?? 0) + 1;
    const next = { version: 1, api, accountId, revision, draft: readCreationDraft(draft), operation };
    const record = readCreationRecord(next, api, accountId);
    await stored.write(JSON.stringify(record));
    return record;
  }

  /** The record, if the screen has seen it as it is and it leaves room for a request. */
  async function readAvailable(revision: number | null, isActive: () => boolean) {
    const record = await read();
    if (!isActive()) throw new Error('创建页面已变化');
    if ((record?.revision ?? null) !== revision) throw new Error('本机草稿已变化，请重新读取后确认');
    if (barsCreation(record)) throw new Error('已有原提交需要核验，不能再次创建');
    return record;
  }

  const settle = (id: string, outcome: (pending: Operation) => Partial<Operation>) =>
    inTurn(async () => {
      const record = await read();
      if (record?.operation?.id !== id || record.operation.phase !== 'pending') {
        throw new Error('本机原提交已变化，请重新读取');
      }
      return write(record, record.draft, { ...record.operation, ...outcome(record.operation) });
    });

  return {
    read: () => inTurn(read),

    save: (draft: Draft, revision: number | null, isActive: () => boolean) =>
      inTurn(async () => {
        const record = await readAvailable(revision, isActive);
        return write(record, draft, record?.operation ?? null);
      }),

    begin: (draft: Draft, id: string, revision: number | null, isActive: () => boolean) =>
      inTurn(async () => {
        const record = await readAvailable(revision, () => isActive() && creationId.read(id) !== null);
        const payload = communityCreationPayload(draft);
        return write(record, payload, {
          protocol: 'legacy',
          id,
          phase: 'pending',
          createdAt: new Date().toISOString(),
          payload,
          receipt: null,
          rejectionStatus: null,
        });
      }),

    confirm: (id: string, reply: unknown) =>
      settle(id, ({ payload }) => ({
        phase: 'confirmed',
        receipt: readCreationReceipt(reply, accountId, payload.name),
      })),

    reject: (id: string, status: unknown) =>
      settle(id, () => {
        if (!definiteCreationRejection(status)) throw new Error('原提交结果仍需核验');
        return { phase: 'rejected', rejectionStatus: status };
      }),

    notSent: (id: string) => settle(id, () => ({ phase: 'not_sent' })),
  };
}
