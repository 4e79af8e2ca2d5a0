import { bytesToHex } from '@noble/hashes/utils.js';

import { startsLikePdf } from '../../../../commerce/documents/validateInvoiceBytes';
import { ensure } from '../../../../core/ensure';
import { MAX_PDF_BYTES } from '../../../../merchant/operations/manual/manualInvoiceRequest';
import { deviceCrypto } from '../../../../platform/deviceCrypto';
import { files } from '../../../../platform/files';
import type { PickedDocument } from '../../../../platform/ports';
import { inspectCourseFile, type InspectedCourseFile } from '../../../uploads/inspectCourseFile';

export interface MerchantInvoiceFile extends InspectedCourseFile {
  sha256: string;
}

export async function inspectMerchantInvoiceFile(picked: PickedDocument): Promise<MerchantInvoiceFile> {
  ensure(/\.pdf$/i.test(picked.name), '请选择原始 PDF 电子发票');
  const file = await inspectCourseFile(picked, 'file');
  ensure(file.byteSize <= MAX_PDF_BYTES, '电子发票 PDF 不能超过20MB');
  const bytes = await files.readBytes(file.uri);
  ensure(bytes.length === file.byteSize && startsLikePdf(bytes), '文件内容或大小已变化，请选择原始 PDF');
  return { ...file, sha256: bytesToHex(await deviceCrypto.digest('SHA-256', bytes)) };
}
