import { isUuidText, isUuidV4, isWithdrawalKey } from '../ids';
import { hasExactKeys, isRecord, isSafeInteger, type JsonRecord, parseJsonRecord } from '../json';

const MAX_INVOICE_BYTES = 20 * 1024 * 1024;

/** The key that a request carries beside its body must be the body's own. */
export function hasOneKey(body: JsonRecord, idempotencyKey: string | undefined): boolean {
  return (
    isWithdrawalKey(body.idempotencyKey) &&
    (idempotencyKey === undefined || idempotencyKey === body.idempotencyKey)
  );
}

/** A personal withdrawal may ask for 100 to 200 yuan. */
export function assertPersonalWithdrawalApplicationShape(
  path: string,
  method: string,
  body: unknown,
  idempotencyKey?: string,
): void {
  const record = parseJsonRecord(body);
  const allowed =
    path === '/me/personal-withdrawals' &&
    method === 'POST' &&
    record !== null &&
    hasExactKeys(record, ['amountMinor', 'idempotencyKey']) &&
    isSafeInteger(record.amountMinor, 10_000, 20_000) &&
    hasOneKey(record, idempotencyKey);
  if (!allowed) throw new Error('个人提现申请请求不完整或不在本端允许范围，未发送');
}

const isTaxIdentity = (value: unknown) => typeof value === 'string' && /^[A-Z0-9]{18}$/.test(value);

function isInvoice(value: unknown): boolean {
  return (
    isRecord(value) &&
    hasExactKeys(value, ['number', 'code', 'sellerTaxIdentity', 'buyerTaxIdentity', 'amountMinor']) &&
    typeof value.number === 'string' &&
    /^[0-9]{8,30}$/.test(value.number) &&
    typeof value.code === 'string' &&
    /^(?:[0-9]{10}|[0-9]{12})?$/.test(value.code) &&
    isTaxIdentity(value.sellerTaxIdentity) &&
    isTaxIdentity(value.buyerTaxIdentity) &&
    isSafeInteger(value.amountMinor, 10_000)
  );
}

function isCorporateWrite(path: string, body: JsonRecord, idempotencyKey: string | undefined): boolean {
  if (path === '/me/corporate-withdrawals') {
    return (
      hasExactKeys(body, ['amountMinor', 'idempotencyKey']) &&
      isSafeInteger(body.amountMinor, 10_000) &&
      hasOneKey(body, idempotencyKey)
    );
  }
  if (path === '/me/corporate-withdrawals/query-original') {
    return hasExactKeys(body, ['idempotencyKey']) && hasOneKey(body, idempotencyKey);
  }

  const [, id, step = ''] = /^\/me\/corporate-withdrawals\/([^/]+)\/invoice(\/.+)?$/.exec(path) ?? [];
  if (!isUuidText(id) || idempotencyKey !== undefined) return false;
  if (step === '') {
    return (
      hasExactKeys(body, ['documentId', 'invoice']) && isUuidV4(body.documentId) && isInvoice(body.invoice)
    );
  }
  if (step === '/upload') {
    return (
      hasExactKeys(body, ['byteSize', 'uploadAttemptId']) &&
      isSafeInteger(body.byteSize, 1, MAX_INVOICE_BYTES) &&
      isUuidV4(body.uploadAttemptId)
    );
  }
  if (step === '/upload/query-original') {
    return hasExactKeys(body, ['uploadAttemptId']) && isUuidV4(body.uploadAttemptId);
  }
  const attempt = /^\/upload\/([^/]+)\/reauthorize$/.exec(step)?.[1];
  return isUuidV4(attempt) && hasExactKeys(body, []);
}

export function assertCorporateWithdrawalMutationShape(
  path: string,
  method: string,
  body: unknown,
  idempotencyKey?: string,
): void {
  const record = parseJsonRecord(body);
  if (method !== 'POST' || record === null || !isCorporateWrite(path, record, idempotencyKey)) {
    throw new Error('企业提现请求不完整或不在本端允许范围，未发送');
  }
}
