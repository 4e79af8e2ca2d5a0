/*
 * Picks one image or PDF as application material and hands out the function that later uploads it.
 * Picking checks type, place and size without reading the content; the bytes are first read at
 * upload, when their length must equal the size noted here.
 */
import { isOneOf, isSafeInteger } from '../../core/json';
import { NonpaymentInputError } from '../../core/messages/inputErrors';
import { files } from '../../platform/files';
import { isInPlace, MAX_MERCHANT_FILE_BYTES, pickInPlace } from './pickInPlace';
import { putFile } from './putFile';

const TYPES = ['image/jpeg', 'image/png', 'image/bmp', 'application/pdf'] as const;

export interface PickedMerchantMaterial {
  uri: string;
  mimeType: (typeof TYPES)[number];
  byteSize: number;
}

export type MaterialTransfer = (
  material: PickedMerchantMaterial,
  url: string,
  headers: Record<string, string>,
  signal: AbortSignal,
) => Promise<void>;

/** Null when the member cancelled. */
export async function pickMerchantMaterial(): Promise<PickedMerchantMaterial | null> {
  const picked = await pickInPlace(TYPES);
  if (!picked) return null;
  const { uri, mimeType } = picked;
  if (!isOneOf(TYPES, mimeType) || !isInPlace(uri)) {
    throw new NonpaymentInputError('请选择原始图片或PDF，不会复制证件到应用缓存');
  }
  const { size } = await files.info(uri);
  // If the picker reported a size, it must agree with the measured one: 2 reported for a one-byte
  // file is refused, as are 0 and anything above 20,971,520.
  if (!isSafeInteger(size, 1, MAX_MERCHANT_FILE_BYTES) || (picked.size ?? size) !== size) {
    throw new NonpaymentInputError('材料不可读取或超过20MB，请重新选择');
  }
  return { uri, mimeType, byteSize: size };
}

/**
 * isCurrent is bound once but asked anew at each check during a transfer, so it must answer for
 * the present moment.
 */
export const materialTransfer =
  (isCurrent: () => boolean): MaterialTransfer =>
  (material, url, headers, signal) =>
    putFile({
      url,
      headers,
      isCurrent,
      signal,
      read: () => files.readBytes(material.uri),
      isAsPicked: (bytes) => bytes.length === material.byteSize,
      sentences: {
        cancelled: '材料上传已取消',
        changed: '材料已变化，请重新选择',
        unconfirmed: '上传结果未确认，请重新核对材料',
      },
    });
