import { isKeyOf, isSafeInteger } from '../../core/json';
import { NonpaymentInputError } from '../../core/messages/inputErrors';
import type { Http } from '../../platform/ports';

export const AVATAR_ENDINGS = { 'image/jpeg': 'jpg', 'image/png': 'png', 'image/webp': 'webp' };
const MAX_BYTES = 5 * 1024 * 1024;

export function verifyAvatarType(mimeType: string | undefined): keyof typeof AVATAR_ENDINGS {
  if (isKeyOf(AVATAR_ENDINGS, mimeType)) return mimeType;
  throw new NonpaymentInputError('头像仅支持 JPG、PNG 或 WebP，请换一张图片。');
}

export function verifyAvatarSize(byteSize: number): number {
  if (isSafeInteger(byteSize, 1, MAX_BYTES)) return byteSize;
  throw new NonpaymentInputError('无法读取图片大小，或头像超过 5MB，请重新选择。');
}

/** A picture's bytes, with their type where the phone knows it. */
export async function readAvatarFile(fetch: Http['fetch'], uri: string, check: () => void) {
  const file = await fetch(uri);
  check();
  const bytes = new Uint8Array(await file.arrayBuffer());
  check();
  const type = file.headers.get('content-type');
  return { bytes, type: type && type !== 'application/octet-stream' ? type : undefined };
}
