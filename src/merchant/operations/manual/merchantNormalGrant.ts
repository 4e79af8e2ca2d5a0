/*
 * Turns the validated outcome of a file request into what an upload needs. The outcome gives the
 * address, headers and expiry, and the request gives the hash and size. Null means there is
 * nothing to upload with now, while a half-filled or unsound grant throws merchantDataError.
 */
import { serverNow } from '../../../core/serverClock';
import { merchantDataError } from '../../records/merchantFields';
import { isFileReference } from '../../records/merchantInvoice';
import { isGrantedAddress, isGrantedHeaders } from '../../storageGrant';
import { type ManualInvoiceRequest, manualObjectKey } from './manualInvoiceRequest';
import type { ManualInvoiceOutcome } from './manualInvoiceResponse';

/** The permission to upload the one PDF that a request has announced. */
export interface MerchantNormalGrant {
  reference: string;
  url: string;
  headers: Record<string, string>;
  expiresAt: number;
  operationId: string;
  sha256: string;
  byteSize: number;
}

/** Null where the answer grants nothing, or where its grant has expired. */
export function merchantNormalGrant(
  { status, result }: ManualInvoiceOutcome,
  request: ManualInvoiceRequest,
): MerchantNormalGrant | null {
  const { payload } = request;
  if (!('sha256' in payload) || status !== 'completed' || !result || !('upload' in result)) return null;
  const { reference, upload, documentOperationId: operationId } = result;
  // Both being null means that nothing was granted. A reference without an upload is a broken
  // answer and throws below.
  if (reference === null && upload === null) return null;
  if (!upload) throw merchantDataError();
  const { uploadUrl: url, headers } = upload;
  const expiresAt = Date.parse(upload.expiresAt);
  // Tested before the address and headers, so an expired grant gives null and not an error. A
  // grant that expires at this very moment counts as expired.
  if (expiresAt <= serverNow()) return null;
  const isSound = isGrantedAddress(url, manualObjectKey(request, operationId)) && isGrantedHeaders(headers);
  if (!isSound || !isFileReference(reference)) throw merchantDataError();
  return {
    reference,
    url,
    headers,
    expiresAt,
    operationId,
    sha256: payload.sha256,
    byteSize: payload.byteSize,
  };
}
