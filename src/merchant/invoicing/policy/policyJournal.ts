import { isAttemptId, isUuidText } from '../../../core/ids';
import { createTypedRecord } from '../../../core/journal/journalRecord';
import { isSameJsonText } from '../../../core/json';
import { NonpaymentInputError, refusal } from '../../../core/messages/inputErrors';
import type { TextStorage } from '../../../core/session/sessionStorage';
import { type Checked, is } from '../../../core/shape';
import { merchantRecordKey, ownerFields, type MerchantScope } from '../../merchantScope';
import { deliveryFields, holdsChanges, processingMode, readChanges, scopeFields } from './invoicePolicy';

function recordOf(scope: MerchantScope) {
  const common = {
    ...ownerFields(scope),
    merchantId: isUuidText,
    expectedVersion: is.integer(1, Number.MAX_SAFE_INTEGER - 1),
    mode: processingMode,
    requestId: isAttemptId,
  };
  const receipt = { merchantId: isUuidText, ...scopeFields };
  // The first format knew only changes of the processing mode.
  const first = is.exact({ version: is.equal(1), ...common, acknowledged: is.nullable(is.exact(receipt)) });
  const second = is
    .exact({
      version: is.equal(2),
      ...common,
      acknowledged: is.nullable(is.exact({ ...receipt, ...deliveryFields })),
      changes: is.readBy(readChanges),
    })
    .where(({ changes, mode }) => (changes.processingMode ?? mode) === mode)
    .where(({ changes, acknowledged }) => acknowledged === null || holdsChanges(acknowledged, changes));

  return is
    .either(first, second)
    .where(
      ({ acknowledged, merchantId, expectedVersion, mode }) =>
        acknowledged === null ||
        (acknowledged.merchantId === merchantId &&
          acknowledged.version === expectedVersion + 1 &&
          acknowledged.processingMode === mode),
    );
}
export type InvoicePolicyPendingRecord = Checked<typeof recordOf>;

export const policyRecordKey = ({ scopeText }: MerchantScope) =>
  merchantRecordKey('managed-invoice-policy.v1.', scopeText);

/** The save of a policy, from before it's sent until a fresh read bears out its receipt. */
export function createPolicyJournal(scope: MerchantScope, storage: TextStorage, check: () => void) {
  const key = policyRecordKey(scope);
  const stored = createTypedRecord({
    storage,
    key,
    check,
    shape: recordOf(scope),
    damaged: refusal('原政策操作记录无法确认，已保留；请联系支持人员，不要重复提交'),
    unsaved: refusal('原政策操作记录未能可靠保存，暂不能提交'),
  });

  async function remove(record: InvoicePolicyPendingRecord): Promise<void> {
    if (!isSameJsonText(await stored.read(), record)) {
      throw new NonpaymentInputError('原政策操作记录已变化，暂不能清除');
    }
    await stored.remove();
    if ((await storage.read(key)) !== null)
      throw new NonpaymentInputError('原政策回执尚未可靠保存，请重新核对');
    check();
  }

  return { ...stored, remove };
}
