import { checkOfdArchive } from './checkOfdArchive';

export { fromByteArray as invoiceBytesBase64 } from 'base64-js';

export type InvoiceFileKind = 'pdf' | 'ofd';

export const maximumInvoiceBytes = 20 * 1024 * 1024;

const PDF_START = '%PDF-';

export const startsLikePdf = (bytes: Uint8Array): boolean =>
  String.fromCharCode(...bytes.subarray(0, PDF_START.length)) === PDF_START;

export function validateInvoiceBytes(bytes: Uint8Array, kind: InvoiceFileKind): void {
  if (bytes.length < PDF_START.length || bytes.length > maximumInvoiceBytes)
    throw new Error('原票文件大小无效');
  if (kind !== 'pdf') checkOfdArchive(bytes);
  else if (!startsLikePdf(bytes)) throw new Error('原票不是PDF文件');
}
