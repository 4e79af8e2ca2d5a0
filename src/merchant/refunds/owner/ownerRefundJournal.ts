import { createJournalRecord } from '../../../core/journal/journalRecord';
import { merchantRecordKey } from '../../merchantScope';
import { merchantRecord } from '../../records/merchantFields';
import { OwnerRefundFailure } from './ownerRefundFailure';
import { type OwnerRefundDecisionRecord, readOwnerRefundRecord } from './ownerRefundRecord';
import type { OwnerRefundScope } from './ownerRefundScope';

const unreadable = () => new OwnerRefundFailure('invalid', '原审核记录无法读取，已保留，请联系支持人员');

/** The one unsettled decision of a reviewer in a community, as one operation reads and writes it. */
export function ownerRefundJournal(scope: OwnerRefundScope, signal?: AbortSignal) {
  const recordKey = merchantRecordKey('owner-refund.v1.', scope.scopeText);
  const under = (key: string, unsaved?: string) =>
    createJournalRecord({
      storage: scope.storage,
      key,
      check: () => scope.check(signal),
      unsaved: unsaved ? () => new OwnerRefundFailure('invalid', unsaved) : null,
    });
  const write = (key: string, record: OwnerRefundDecisionRecord, unsaved: string) =>
    under(key, unsaved).write(JSON.stringify(record));

  return {
    async read(): Promise<OwnerRefundDecisionRecord | null> {
      const text = await under(recordKey).read();
      if (text === null) return null;
      if (text.length > 20_000 || text.includes(scope.token)) throw unreadable();
      try {
        return readOwnerRefundRecord(merchantRecord(JSON.parse(text)), scope);
      } catch {
        throw unreadable();
      }
    },
    begin: (record: OwnerRefundDecisionRecord) =>
      write(recordKey, record, '原审核记录保存未确认，本次未发送'),
    keepRejected: (record: OwnerRefundDecisionRecord) =>
      write(recordKey, record, '原审核未执行凭证留存未确认，请重新核对'),
    archive: (record: OwnerRefundDecisionRecord) =>
      write(`${recordKey}.rejected.${record.requestKey}`, record, '原审核记录留存未确认，本次未发送'),
    remove: () => under(recordKey).remove(),
  };
}
