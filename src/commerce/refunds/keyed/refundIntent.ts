import { isUuidText } from '../../../core/ids';
import { isSameJsonText } from '../../../core/json';
import { NonpaymentInputError, refusal } from '../../../core/messages/inputErrors';
import { is } from '../../../core/shape';
import type { RefundOrderSummary } from '../refundOrder';
import { type CustomerRefundReceipt, isFinalRefund } from '../refundReceipt';
import type { CustomerRefundView } from '../refundView';
import {
  type CustomerRefundRequest,
  refundRequestBody,
  refundRequestCanonical,
  requestRecord,
} from './refundRequest';

/** Whose requests these are, and to which server they go. */
export interface IntentOwner {
  accountId: string;
  apiUrl: string;
  apiOrigin: string;
  orderId: string;
}

/** A request as the phone keeps it, from before it's sent. */
export interface CustomerRefundIntent extends IntentOwner {
  version: 1;
  requestKey: string;
  body: CustomerRefundRequest;
  fingerprint: string;
  snapshot: RefundOrderSummary;
  /** Null until the server has named the refund. */
  refundId: string | null;
}

export interface IntentReaders {
  owner: IntentOwner;
  /** Throws once the caller is gone. */
  current: () => void;
  sha256: (text: string) => Promise<string>;
  parseRefund: (reply: unknown) => CustomerRefundReceipt;
  parseSnapshot: (stored: unknown) => RefundOrderSummary;
}

export async function fingerprintOf(
  { owner, current, sha256 }: IntentReaders,
  body: CustomerRefundRequest,
): Promise<string> {
  current();
  const digest = await sha256(refundRequestCanonical(owner.orderId, body));
  current();
  return is
    .matching(/^[0-9a-f]{64}$/i)
    .require(digest, refusal('无法生成原申请摘要，不会提交'))
    .toLowerCase();
}

const damaged = refusal('原现金退款申请的身份或摘要不可验证，记录已保留，不能重新提交');

export async function parseIntent(readers: IntentReaders, text: string): Promise<CustomerRefundIntent> {
  const { owner, current, parseSnapshot } = readers;
  try {
    const stored = is
      .exact({
        version: is.equal(1),
        accountId: is.equal(owner.accountId),
        apiUrl: is.equal(owner.apiUrl),
        apiOrigin: is.equal(owner.apiOrigin),
        orderId: is.equal(owner.orderId),
        requestKey: is.string,
        body: is.readBy(requestRecord),
        fingerprint: is.string,
        snapshot: is.readBy(parseSnapshot),
        refundId: is.nullable(isUuidText),
      })
      .require(JSON.parse(text), damaged);
    const body = refundRequestBody(stored.body, stored.requestKey);
    if (!isSameJsonText(body, stored.body) || (await fingerprintOf(readers, body)) !== stored.fingerprint)
      throw damaged();
    return { ...stored, body };
  } catch {
    current();
    throw damaged();
  }
}

/** The final receipt of an earlier request. It's put back into the server's form and must come out the same. */
export function storedReceipt({ owner, parseRefund }: IntentReaders, value: unknown): CustomerRefundReceipt {
  const stored = requestRecord(value);
  const receipt = parseRefund({
    ...stored,
    applicantUserId: owner.accountId,
    refundNo: stored.number,
    requestedMinor: stored.amountMinor,
    refundedMinor: stored.adjustedMinor,
    reason: stored.title,
  });
  if (!isSameJsonText(receipt, stored) || !isFinalRefund(receipt)) {
    throw new NonpaymentInputError('原退款终态回执不可验证，记录已保留');
  }
  return receipt;
}

/** What the member is shown of a stored request. It's pending until there is a receipt. */
export function intentView(
  { body, snapshot, refundId }: CustomerRefundIntent,
  sentence: string,
  receipt?: CustomerRefundReceipt,
): CustomerRefundView {
  const {
    requestedMinor: amountMinor,
    reason,
    diamondExceptionReason: exceptionReason = null,
    evidence,
  } = body;
  const originalRequest = { amountMinor, reason, exceptionReason, evidence };
  const view = {
    order: null,
    summary: snapshot,
    canRequest: false,
    requestReason: sentence,
    originalSnapshotOnly: true,
    originalRequest,
  };
  if (receipt) return { ...view, state: 'submitted', records: [receipt] };
  const pendingDraft = { ...originalRequest, refundId, legacy: false };
  return { ...view, state: 'pending', records: [], pendingAction: 'request', pendingDraft };
}
