import { isUuidText } from '../../../core/ids';
import { createTypedRecord } from '../../../core/journal/journalRecord';
import { hexUnits } from '../../../core/journal/keySpellings';
import { refusal } from '../../../core/messages/inputErrors';
import type { TextStorage } from '../../../core/session/sessionStorage';
import { type Checked, is } from '../../../core/shape';
import { type CustomerRefundReceipt, hasKnownStatus } from '../refundReceipt';
import { exceptionCode } from '../refundValues';
import type { CustomerRefundView } from '../refundView';

export interface RefundScope {
  accountId: string;
  origin: string;
  orderId: string;
}

function recordOf({ accountId, origin, orderId }: RefundScope) {
  const common = {
    accountId: is.equal(accountId),
    origin: is.equal(origin),
    orderId: is.equal(orderId),
    action: is.oneOf(['request', 'appeal']),
    amountMinor: is.integer(1),
    reason: is.text(1, 2000).where((reason) => reason === reason.trim()),
    refundId: is.nullable(isUuidText),
    acknowledged: is.boolean,
  };
  const unit = { currency: is.equal('CNY'), minorUnitScale: is.equal(100) };
  return is
    .either(
      is.exact({ version: is.equal(2), ...unit, exceptionReason: is.nullable(exceptionCode), ...common }),
      is.exact({ version: is.equal(1), ...common }),
    )
    .where(
      ({ action, acknowledged, refundId }) => refundId !== null || (action === 'request' && !acknowledged),
    );
}

/** An appeal, or a request without a key, from before it's sent until the server shows it. */
export type LegacyRefundRecord = Checked<typeof recordOf>;

export const legacyRefundKey = ({ origin, accountId, orderId }: RefundScope): string =>
  `customer-refund.v1.${hexUnits(`${origin}:${accountId}:${orderId}`, 1)}`;

export function createLegacyRefundRecord(storage: TextStorage, scope: RefundScope, check: () => void) {
  const damaged = refusal('上次售后提交记录无法核对，请保留记录并联系管理员');
  return createTypedRecord({
    storage,
    key: legacyRefundKey(scope),
    shape: recordOf(scope),
    check,
    damaged,
    unsaved: damaged,
  });
}

/** Whether a refund shows that the recorded write has happened. */
export function confirms(refund: CustomerRefundReceipt, record: LegacyRefundRecord): boolean {
  const isSameRefund =
    refund.id === record.refundId &&
    refund.orderId === record.orderId &&
    refund.amountMinor === record.amountMinor;
  if (record.version !== 2 || !hasKnownStatus(refund) || !isSameRefund) return false;
  return record.action === 'request'
    ? refund.title === record.reason
    : refund.status !== 'owner_rejected' && refund.decisionReason === record.reason;
}

function whyPending({ version, refundId }: LegacyRefundRecord): string {
  if (version === 1) return '旧版提交的金额单位尚未核对，请保留记录并联系管理员，不要重复提交';
  return refundId
    ? '上次提交尚未核对，请先刷新原申请'
    : '提交结果未知且未取得申请编号，请勿重新申请；需联系管理员核对';
}

export function blockedBy(
  view: CustomerRefundView,
  record: LegacyRefundRecord,
  sentence = whyPending(record),
): CustomerRefundView {
  const { action, amountMinor, reason, refundId } = record;
  const exceptionReason = record.version === 2 ? record.exceptionReason : null;
  return {
    ...view,
    state: 'pending',
    canRequest: false,
    requestReason: sentence,
    pendingAction: action,
    pendingDraft: { amountMinor, reason, refundId, exceptionReason, legacy: record.version === 1 },
  };
}
