/*
 * Keeps one JSON record per application in the phone's text storage, marking an approval that may
 * have reached the server. Both the key and the fields are tied to the owner, and a record is
 * returned only after it has been checked against the current scope and invoice. Reading removes
 * nothing: unreadable or foreign text raises an error, which blocks the approval.
 */
import { isAttemptId, nativeEntityId } from '../../../core/ids';
import { createJournalRecord } from '../../../core/journal/journalRecord';
import { parseJsonRecord } from '../../../core/json';
import { NonpaymentInputError, refusal } from '../../../core/messages/inputErrors';
import type { TextStorage } from '../../../core/session/sessionStorage';
import { type Checked, is } from '../../../core/shape';
import { merchantRecordKey, ownerFields, type MerchantScope } from '../../merchantScope';

/**
 * A record that lacks a field is refused: {"version":1} parses as JSON but fails here. The
 * generation may be 0 but not negative.
 */
const recordOf = (scope: MerchantScope, invoiceId: string) =>
  is.exact({
    version: is.equal(1),
    ...ownerFields(scope),
    invoiceId: is.equal(invoiceId),
    generation: is.integer(0),
    requestId: isAttemptId,
    phase: is.oneOf(['sending', 'unknown']),
  });
export type ManagedInvoicePendingRecord = Checked<typeof recordOf>;

/** The approval of one application that may have reached the server. While it's stored, no other is sent. */
export function managedInvoiceJournal(storage: TextStorage, scope: MerchantScope, invoiceId: string) {
  const { origin, accountId, communityId, scopeText } = scope;
  const key = merchantRecordKey('managed-invoice.v1.', `${scopeText}:${nativeEntityId(invoiceId)}`);
  const stored = createJournalRecord({ storage, key, unsaved: null });

  return {
    key,
    async read(): Promise<ManagedInvoicePendingRecord | null> {
      const text = await stored.read();
      // Null means that no approval is outstanding. Unreadable text must not be taken for that, or
      // a second approval could go out.
      if (text === null) return null;
      const record = parseJsonRecord(text);
      if (!record) throw new NonpaymentInputError('原开票操作记录无法读取，已保留，请联系支持人员');
      const foreign = refusal('原开票操作记录无法确认，请先查询原单');
      return recordOf(scope, invoiceId).require(record, foreign);
    },
    write: (attempt: Pick<ManagedInvoicePendingRecord, 'generation' | 'requestId' | 'phase'>) =>
      stored.write(JSON.stringify({ version: 1, origin, accountId, communityId, invoiceId, ...attempt })),
    remove: stored.remove,
  };
}
