import { toByteArray } from 'base64-js';

import { isDateTime } from '../../../../core/dateTime';
import { ensure, fault } from '../../../../core/ensure';
import { record } from '../../../../core/finance/financialValues';
import { isTextRecord, type JsonRecord, recordOf } from '../../../../core/json';
import { serverNow } from '../../../../core/serverClock';
import { COS_STORAGE_DOMAIN } from '../../../../core/settings';
import { is } from '../../../../core/shape';
import { textOf } from '../../../../core/text';
import { isCredentialHeader } from '../../../../merchant/storageGrant';
import { privateAddress } from '../../../uploads/privateAddress';
import type { FinanceScope } from '../../financeScope';

export interface InvoiceDocumentGrant {
  reference: string;
  /** In milliseconds since the epoch. */
  expiresAt: number;
}

const MALFORMED = '上传凭证无法确认';
const mismatch = fault('私有上传授权与原票据不一致，请保留记录并重新查询');

export const invoiceFolder = (communityId: string, invoiceId: string) =>
  `tax-invoices/${communityId}/invoice/${invoiceId}/`;

function decoded(base64Url: string): unknown {
  try {
    const bytes = toByteArray(base64Url.padEnd(Math.ceil(base64Url.length / 4) * 4, '='));
    // Unlike a text decoder, this refuses bytes that aren't UTF-8.
    return JSON.parse(
      decodeURIComponent(Array.from(bytes, (byte) => `%${byte.toString(16).padStart(2, '0')}`).join('')),
    );
  } catch {
    throw new Error(MALFORMED);
  }
}

function referencePayload(reference: string): JsonRecord {
  const encoded = reference.length <= 2000 && /^idoc1\.([\w-]+)\.[\w-]+$/.exec(reference)?.[1];
  ensure(encoded, MALFORMED);
  return record(decoded(encoded));
}

function isHarmless([name, value]: [string, string]): boolean {
  if (/[\r\n]/.test(value) || isCredentialHeader(name)) return false;
  if (/^content-type$/i.test(name)) return value === 'application/pdf';
  return !/^x-(?:oss|amz|cos)-(?:object-)?acl$/i.test(name) || value === 'private';
}

function leadsTo(uploadUrl: string, objectKey: string): boolean {
  const address = privateAddress(uploadUrl);
  if (address?.port !== '' || !address.path.endsWith(`/${objectKey}`)) return false;
  return address.isTrusted || `.${address.hostname}`.endsWith(`.${COS_STORAGE_DOMAIN}`);
}

/** Proves that a grant is this member's, for this file of this invoice, and keeps the file private. */
export function checkedInvoiceUpload(
  result: unknown,
  { accountId, communityId }: FinanceScope,
  invoiceId: string,
  file: { sha256: string; byteSize: number },
  allowExpired = false,
) {
  const reference = textOf(recordOf(result).reference);
  const payload = referencePayload(reference);
  const folder = invoiceFolder(communityId, invoiceId);
  const upload = is
    .record({
      method: is.equal('PUT'),
      uploadUrl: is.string,
      objectKey: is.string.where(
        (key) => key.startsWith(folder) && /^[\w-]+\.pdf$/.test(key.slice(folder.length)),
      ),
      headers: is.either(isTextRecord).where((headers) => Object.entries(headers).every(isHarmless)),
      expiresAt: is.nullable(isDateTime),
    })
    .where(({ uploadUrl, objectKey }) => leadsTo(uploadUrl, objectKey))
    .require(recordOf(result).upload, mismatch);
  const claims = is
    .record({
      version: is.equal(1),
      communityId: is.equal(communityId),
      uploaderUserId: is.equal(accountId),
      targetType: is.equal('invoice'),
      targetId: is.equal(invoiceId),
      objectKey: is.equal(upload.objectKey),
      mimeType: is.equal('application/pdf'),
      sha256: is.equal(file.sha256),
      byteSize: is.equal(file.byteSize),
      expiresAt: is.integer(),
    })
    .require(payload, mismatch);
  const expiresAt = Math.min(
    claims.expiresAt,
    upload.expiresAt === null ? Infinity : Date.parse(upload.expiresAt),
  );
  if (!allowExpired && expiresAt <= serverNow()) throw mismatch();
  return { reference, expiresAt, upload };
}
