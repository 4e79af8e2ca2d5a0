import { createTypedRecord } from '../../core/journal/journalRecord';
import { isRecord } from '../../core/json';
import { NonpaymentInputError, refusal } from '../../core/messages/inputErrors';
import type { TextStorage } from '../../core/session/sessionStorage';
import { type Checked, is } from '../../core/shape';
import { merchantRecordKey, ownerFields, type MerchantScope } from '../merchantScope';

export type MerchantAction = 'invoice_issue' | 'invoice_reject' | 'platform_fee_invoice' | 'refund_decision';

const pendingOf = (scope: MerchantScope) =>
  is.exact({
    ...ownerFields(scope),
    action: is.string,
    targetId: is.string,
    requestId: is.string,
  });

/** It says only that a write of this kind on this target may have reached the server. */
export type MerchantOperationPendingRecord = Checked<typeof pendingOf>;

const unreadable = refusal('原操作记录无法读取，已保留，请联系支持人员');
const foreign = refusal('原经营操作记录无法确认，暂不发起新操作');

/** The one unsettled write of an account in a community. While it's stored, all others are refused. */
export function createPendingOperation(storage: TextStorage, scope: MerchantScope) {
  const shape = is.readBy((stored) => {
    if (!isRecord(stored)) throw unreadable();
    return pendingOf(scope).require(stored, foreign);
  });
  return createTypedRecord({
    storage,
    key: merchantRecordKey('merchant-operations.v1.', scope.scopeText),
    shape,
    damaged: (cause) => (cause instanceof NonpaymentInputError ? cause : unreadable()),
    unsaved: null,
  });
}
