import { isDateTime } from '../../../core/dateTime';
import { ensure, fault } from '../../../core/ensure';
import { isUuidText } from '../../../core/ids';
import { is } from '../../../core/shape';
import { cashUnitSnapshot } from '../../finance/cashUnits';
import { verifyRefund } from '../../finance/financialRecords';

// The order of these fields is part of the fingerprint, and so of what is stored.
const fields = is
  .record({
    id: isUuidText,
    refundNo: is.string,
    orderId: isUuidText,
    applicantUserId: isUuidText,
    requestedMinor: is.integer(),
    approvedMinor: is.nullable(is.integer(1)),
    refundedMinor: is.integer(),
    reason: is.string,
    status: is.string,
    ownerDecisionBy: isDateTime,
    platformDecisionBy: is.nullable(isDateTime),
    decisionReason: is.nullable(is.string),
    channelAttemptCount: is.integer(0),
    lastChannelError: is.nullable(is.string),
    createdAt: isDateTime,
  })
  .where((it) => Math.max(it.approvedMinor ?? 0, it.refundedMinor) <= it.requestedMinor);

export function checkedMerchantRefund(value: unknown) {
  const refund = fields.require(verifyRefund(value), fault('退款资料不完整，请重新核对原申请'));
  return { ...cashUnitSnapshot(value), ...refund };
}
export type OwnerQueueRefund = ReturnType<typeof checkedMerchantRefund>;

export const refundDecisionFingerprint = (refund: unknown) => JSON.stringify(checkedMerchantRefund(refund));

export const NO_LONGER_OPEN = '原申请已不在待社群审核阶段，请查询当前处理结果';

export const awaitsOwner = ({ status, approvedMinor, refundedMinor }: OwnerQueueRefund) =>
  status === 'owner_review' && approvedMinor === null && refundedMinor === 0;

export function checkedOpenRefund(value: unknown): OwnerQueueRefund {
  const refund = checkedMerchantRefund(value);
  ensure(awaitsOwner(refund), NO_LONGER_OPEN);
  return refund;
}
