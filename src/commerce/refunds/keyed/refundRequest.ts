import { isLookupKey } from '../../../core/ids';
import { isRecord, type JsonRecord } from '../../../core/json';
import { NonpaymentInputError, refusal } from '../../../core/messages/inputErrors';
import { is } from '../../../core/shape';
import { textOf } from '../../../core/text';
import { isBareHttps, parseUrl } from '../../../core/url';
import { exceptionCode } from '../refundValues';

export interface RefundEvidence {
  type: string;
  url: string;
}

/** The body of a request, as it's stored and sent. */
export interface CustomerRefundRequest {
  requestedMinor: number;
  reason: string;
  evidence: RefundEvidence[];
  diamondExceptionReason?: string;
  idempotencyKey: string;
}

export const MAX_EVIDENCE = 20;
const CREDENTIALS = ['access_token', 'refresh_token', 'password', 'appsecret', 'authorization'];

export function requestRecord(value: unknown): JsonRecord {
  if (!isRecord(value)) throw new NonpaymentInputError('原退款申请记录不可验证，已保留');
  return value;
}

export function refundRequestKey(value: unknown): string {
  if (!isLookupKey(value)) throw new NonpaymentInputError('原申请键不可验证，不能重新提交');
  return value;
}

const trimmed = (max: number) =>
  is.readBy((value) => textOf(value).trim()).where(({ length }) => length >= 1 && length <= max);

const evidenceItem = is.record({ type: trimmed(100), url: trimmed(4000) });

function readEvidenceItem(value: unknown): RefundEvidence {
  const item = evidenceItem.require(requestRecord(value), refusal('请填写有效的凭证类型和HTTPS地址'));
  const url = parseUrl(item.url);
  if (!url) throw new NonpaymentInputError('退款凭证地址必须是有效HTTPS地址');
  const hasControls = /[^ -~\u0080-\uffff]/.test(item.url);
  const hasCredentials = [...url.searchParams.keys()].some((name) =>
    CREDENTIALS.includes(name.toLowerCase()),
  );
  if (!isBareHttps(item.url) || url.port !== '' || hasControls || hasCredentials) {
    throw new NonpaymentInputError('退款凭证地址必须是无账号凭据的HTTPS地址');
  }
  return item;
}

/** The member's links in their order, trimmed and otherwise as typed. */
export function refundEvidence(list: unknown): RefundEvidence[] {
  if (!Array.isArray(list) || list.length > MAX_EVIDENCE)
    throw new NonpaymentInputError('退款凭证最多20项，请核对顺序');
  return list.map(readEvidenceItem);
}

const wish = is.record({
  requestedMinor: is.integer(1),
  reason: trimmed(2000),
  diamondExceptionReason: is.optional(exceptionCode),
});

export function refundRequestBody(candidate: unknown, key: unknown): CustomerRefundRequest {
  const fields = requestRecord(candidate);
  const { requestedMinor, reason, ...exception } = wish.require(
    fields,
    refusal('请核对原现金退款金额、原因和异常选择'),
  );
  const evidence = refundEvidence(fields.evidence);
  return { requestedMinor, reason, evidence, ...exception, idempotencyKey: refundRequestKey(key) };
}

/** The text whose digest names a request's content, for the server too. Every byte of it counts. */
export function refundRequestCanonical(orderId: string, body: CustomerRefundRequest): string {
  const { requestedMinor, reason, diamondExceptionReason = null, evidence } = body;
  return JSON.stringify({ version: 1, orderId, requestedMinor, reason, diamondExceptionReason, evidence });
}
