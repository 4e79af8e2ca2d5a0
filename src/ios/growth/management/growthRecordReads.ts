import { ensure } from '../../../core/ensure';
import { isRecord, type JsonRecord } from '../../../core/json';
import type { Send } from '../../../core/request/scopedRequest';
import { contributionPath } from '../actions/businessActionDraft';
import { UNREAD } from './managedDraft';
import { redemptionCodesPath } from './redemptionManagementOperation';

export function object(value: unknown): JsonRecord {
  ensure(isRecord(value), '记录未能正确读取');
  return value;
}

/** Finds single records in a community's whole lists. */
export function growthRecordReads(send: Send, communityId: string) {
  async function rows(path: string): Promise<JsonRecord[]> {
    const reply = await send(path);
    ensure(Array.isArray(reply), UNREAD);
    return reply.map(object);
  }

  return {
    send,
    communityId,
    batch: async (id: string) =>
      (await rows(redemptionCodesPath(communityId, 'batches'))).find(
        (batch) => batch.id === id && batch.communityId === communityId,
      ),
    activeCodes: async (batchId: string) =>
      (await rows(redemptionCodesPath(communityId, `batches/${encodeURIComponent(batchId)}/codes`))).filter(
        (code) => code.batchId === batchId && code.status === 'active',
      ),
    event: async (id: string) =>
      (await rows(contributionPath(communityId, 'events'))).find((event) => event.id === id),
  };
}

export type GrowthRecordReads = ReturnType<typeof growthRecordReads>;
