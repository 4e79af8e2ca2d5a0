/*
 * Keeps one synchronisation attempt in text storage under a key made from the merchant scope. The
 * record is written without an answer before sending and written again with the answer, and it is
 * cleared once a fresh read agrees. Reading returns null when nothing is stored, but throws on a
 * damaged or foreign record and leaves it in place.
 */
import { isAttemptId, nativeEntityId } from '../../../core/ids';
import { isSameJson } from '../../../core/journal/fingerprints';
import { parseJsonRecord } from '../../../core/json';
import { NonpaymentInputError, refusal } from '../../../core/messages/inputErrors';
import type { TextStorage } from '../../../core/session/sessionStorage';
import { is } from '../../../core/shape';
import { merchantRecordKey, ownerFields, type MerchantScope } from '../../merchantScope';
import { type InvoiceCapability, readInvoiceCapability } from './invoiceCapability';

export interface InvoiceCapabilityPendingRecord extends Omit<MerchantScope, 'scopeText'> {
  version: 1;
  merchantId: string;
  requestId: string;
  /** The server's answer, once it has come. */
  acknowledged: InvoiceCapability | null;
}

/** A synchronisation, from before it's sent until a fresh read shows what it answered. */
export function createCapabilityJournal(scope: MerchantScope, storage: TextStorage) {
  const key = merchantRecordKey('managed-invoice-capability.v1.', scope.scopeText);
  // Exact shape: a record from another owner, with another version or with extra fields is
  // refused. The answer is left unknown here because checking it needs the merchant ID from the
  // same record.
  const frame = is.exact({
    version: is.equal(1),
    ...ownerFields(scope),
    merchantId: is.string,
    requestId: isAttemptId,
    acknowledged: is.unknown,
  });

  async function read(): Promise<InvoiceCapabilityPendingRecord | null> {
    const text = await storage.read(key);
    if (text === null) return null;
    const parsed = parseJsonRecord(text);
    if (!parsed) throw new NonpaymentInputError('原同步记录无法读取，已保留；当前只能查询状态');
    const record = frame.require(parsed, refusal('原同步记录与当前范围不一致，已保留，请联系支持人员'));
    const merchantId = nativeEntityId(record.merchantId);
    return { ...record, acknowledged: readInvoiceCapability(record.acknowledged, merchantId) };
  }

  // Reads back through the full validation, so it also confirms that what was written can be
  // understood again.
  const holds = async (record: InvoiceCapabilityPendingRecord) => isSameJson(await read(), record);

  return {
    key,
    read,
    holds,
    write: (record: InvoiceCapabilityPendingRecord) => storage.write(key, JSON.stringify(record)),
    async clear(record: InvoiceCapabilityPendingRecord): Promise<void> {
      // Removes only the very record the caller has in hand, so an attempt written meanwhile by
      // someone else survives.
      if (!(await holds(record))) throw new NonpaymentInputError('原同步记录已变化，请重新查询');
      await storage.remove(key);
    },
  };
}
