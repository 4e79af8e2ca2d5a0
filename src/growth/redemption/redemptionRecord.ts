import { isDigest, isLowerCaseUuid, isUuidText, isUuidV4 } from '../../core/ids';
import { isSameJson } from '../../core/journal/fingerprints';
import { recordOf } from '../../core/json';
import { type Checked, is } from '../../core/shape';
import { unverifiable } from './redemptionFailures';
import { validateRedemptionIntent } from './redemptionIntent';
import { parseRedemptionReceipt, type RedemptionReceipt } from './redemptionReceipt';

export const requestKeyForm = is.either(isUuidV4).where(isLowerCaseUuid);
export const digestForm = is.either(isDigest);

const isOpenPhase = (phase: string) => phase === 'dispatched' || phase === 'unknown';

const withoutReceipt = is
  .record({
    version: is.equal(2),
    revision: is.integer(1),
    operationId: requestKeyForm,
    intent: is.readBy(validateRedemptionIntent),
    actorUserId: isLowerCaseUuid,
    communityId: isLowerCaseUuid,
    requestFingerprint: digestForm,
    phase: is.oneOf(['prepared', 'dispatched', 'unknown', 'confirmed_receipt', 'rejected_receipt']),
    lastLookup: is.optional(is.oneOf(['pending', 'not_found'])),
  })
  .where(({ phase, lastLookup }) => lastLookup === undefined || isOpenPhase(phase));

/** Earlier versions wrote these. They name no account or fingerprint, so nothing can settle them. */
const legacy = is
  .record({
    version: is.equal(1),
    revision: is.integer(1),
    operationId: isUuidText,
    intent: is.readBy(validateRedemptionIntent),
    phase: is.oneOf(['prepared', 'dispatched', 'unknown', 'state_observed', 'confirmed_receipt']),
    receiptId: is.optional(isUuidText),
  })
  .where(({ phase, intent }) => phase !== 'state_observed' || intent.action === 'disable')
  .where(({ phase, receiptId }) => (phase === 'confirmed_receipt') === (receiptId !== undefined));

export type RedemptionJournalRecord = Checked<typeof withoutReceipt> & { receipt?: RedemptionReceipt };
export type StoredRedemption = RedemptionJournalRecord | Checked<typeof legacy>;

/** It may have been sent, and no receipt has come. */
export const isUnsettled = (record: RedemptionJournalRecord): boolean => isOpenPhase(record.phase);

/** No other operation of its action may begin. */
export const isBlocking = (record: StoredRedemption | null): boolean =>
  record !== null && (record.version === 1 || isUnsettled(record));

export function withReceipt(
  { lastLookup: _, ...record }: RedemptionJournalRecord,
  reply: unknown,
): RedemptionJournalRecord {
  const receipt = parseRedemptionReceipt(reply, record);
  return {
    ...record,
    phase: receipt.result.outcome === 'applied' ? 'confirmed_receipt' : 'rejected_receipt',
    receipt,
  };
}

function rebuilt(stored: unknown): StoredRedemption {
  const record = is.either(withoutReceipt, legacy).require(stored, unverifiable);
  if (record.version === 1 || record.phase === 'prepared' || isUnsettled(record)) return record;
  return withReceipt(record, recordOf(stored).receipt);
}

/** The record, if the text holds exactly what the app would have written for it. */
export function parseStoredRedemption(text: string): StoredRedemption {
  try {
    const stored: unknown = JSON.parse(text);
    const record = rebuilt(stored);
    if (!isSameJson(record, stored)) throw unverifiable();
    return record;
  } catch {
    throw new Error('上次处理记录暂时无法读取，记录已保留，请联系管理员，不要重复提交');
  }
}
