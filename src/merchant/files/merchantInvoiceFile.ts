/*
 * Picks a PDF invoice where it lies, records its length and SHA-256, and later uploads it only if
 * a fresh read still gives both. No bytes are kept between the two steps: the upload opens the uri
 * again through the same reader that checked it at picking.
 */
import { bytesToHex } from '@noble/hashes/utils.js';

import { startsLikePdf } from '../../commerce/documents/validateInvoiceBytes';
import { NonpaymentInputError, refusal } from '../../core/messages/inputErrors';
import { deviceCrypto } from '../../platform/deviceCrypto';
import { files } from '../../platform/files';
import { isInPlace, MAX_MERCHANT_FILE_BYTES, pickInPlace } from './pickInPlace';
import { putFile, type UploadTarget } from './putFile';

const PDF = 'application/pdf';

export interface PickedInvoicePdf {
  uri: string;
  byteSize: number;
  sha256: string;
}

const noPdf = refusal('请选择20MB以内的真实PDF票据');

async function readPdf(uri: string): Promise<Uint8Array> {
  // A file of gigabytes would end the app before its length could be refused.
  if ((await files.info(uri)).size > MAX_MERCHANT_FILE_BYTES) throw noPdf();
  // The file may have grown since info was asked, so the length is checked again on the bytes
  // themselves.
  const bytes = await files.readBytes(uri);
  if (bytes.length <= MAX_MERCHANT_FILE_BYTES && startsLikePdf(bytes)) return bytes;
  // Refused bytes never reach a caller that could wipe them.
  bytes.fill(0);
  throw noPdf();
}

const digestOf = async (bytes: Uint8Array) => bytesToHex(await deviceCrypto.digest('SHA-256', bytes));

/** Null when the member cancelled. */
export async function pickMerchantInvoice(): Promise<PickedInvoicePdf | null> {
  const picked = await pickInPlace([PDF]);
  if (!picked) return null;
  const { uri, mimeType } = picked;
  if (mimeType !== PDF || !isInPlace(uri))
    throw new NonpaymentInputError('请选择原始PDF票据，不复制到应用缓存');
  const bytes = await readPdf(uri);
  try {
    // The await inside the try keeps the wipe below from running before the digest is done.
    return { uri, byteSize: bytes.length, sha256: await digestOf(bytes) };
  } finally {
    bytes.fill(0);
  }
}

export function uploadMerchantInvoice(
  picked: PickedInvoicePdf,
  { url, headers }: UploadTarget,
  isCurrent: () => boolean,
  signal: AbortSignal,
): Promise<void> {
  return putFile({
    url,
    headers,
    isCurrent,
    signal,
    // Size and PDF mark are checked again here, so a file now over 20 MB is refused with the
    // reader's sentence, not with the one for a changed file.
    read: () => readPdf(picked.uri),
    isAsPicked: async (bytes) =>
      bytes.length === picked.byteSize && (await digestOf(bytes)) === picked.sha256,
    sentences: {
      cancelled: '票据上传已取消',
      changed: '票据文件已变化，请重新选择',
      unconfirmed: '票据上传结果尚未确认',
    },
  });
}
