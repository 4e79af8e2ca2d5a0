import { nativeEntityId } from '../../../core/ids';
import { recordOf } from '../../../core/json';
import { NonpaymentInputError, refusal } from '../../../core/messages/inputErrors';
import type { Send } from '../../../core/request/scopedRequest';
import { is } from '../../../core/shape';
import { isFilledText, textOf } from '../../../core/text';
import { verifyCourseUploadUrl } from '../../../core/uploadUrl';
import type { Http, PickedImage } from '../../../platform/ports';
import { areSafeHeaders, completeScanned } from '../../../publishing/attachments/uploadGrant';
import { EMPTY_MEDIA, mediaPayload, type RecapMediaItem } from './recapPayload';

const TYPES = ['image/jpeg', 'image/png', 'image/webp', 'image/gif'];
const MAX_BYTES = 10 * 2 ** 20;

export type RecapAsset = Pick<PickedImage, 'uri' | 'mimeType' | 'fileName'>;

interface UploadContext {
  communityId: string;
  token: string;
  send: Send;
  fetchFile: Http['fetch'];
  isCurrent: () => boolean;
}

/** Without an address, the server has the picture already. */
export function readImageGrant(reply: unknown, token: string) {
  const attachment = recordOf(recordOf(reply).attachment);
  const upload = recordOf(recordOf(reply).upload);
  const id = nativeEntityId(attachment.id);
  if (upload.method !== 'PUT' || attachment.kind !== 'image') {
    throw new NonpaymentInputError('图片上传授权无法核对');
  }
  if (!upload.uploadUrl) return { id, target: null };
  const url = textOf(upload.uploadUrl);
  verifyCourseUploadUrl(url);
  const headers = recordOf(upload.headers);
  const authorizes = Object.keys(headers).some((name) => name.toLowerCase() === 'authorization');
  if (url.includes(token) || authorizes || !areSafeHeaders(headers, token)) {
    throw new NonpaymentInputError('图片上传授权包含账号凭据');
  }
  return { id, target: { url, headers } };
}

export async function uploadRecapImage(asset: RecapAsset, context: UploadContext): Promise<RecapMediaItem> {
  const { communityId, token, send, fetchFile, isCurrent } = context;
  const check = () => {
    if (!isCurrent()) throw new NonpaymentInputError('账号或页面已变化');
  };

  const file = await fetchFile(asset.uri);
  const bytes = new Uint8Array(await file.arrayBuffer());
  check();
  const mimeType = file.headers.get('content-type') || asset.mimeType || '';
  if (!TYPES.includes(mimeType) || bytes.length === 0 || bytes.length > MAX_BYTES) {
    throw new NonpaymentInputError('回顾图片支持JPG、PNG、WebP、GIF，单张不超过10MB');
  }

  const fileName = asset.fileName || mimeType.replace('image/', 'recap.');
  const body = JSON.stringify({ fileName, mimeType, byteSize: bytes.length });
  const reply = await send(`/communities/${communityId}/attachments/init`, { method: 'POST', body });
  const { id, target } = readImageGrant(reply, token);
  if (target) {
    const { ok } = await fetchFile(target.url, { method: 'PUT', headers: target.headers, body: bytes });
    check();
    if (!ok) throw new NonpaymentInputError('图片上传未完成，请稍后重试');
  }

  const unchecked = refusal('图片安全检测未完成，请稍后重试');
  const { publicUrl } = is
    .record({ id: is.equal(id), status: is.equal('ready'), publicUrl: isFilledText })
    .require(await completeScanned(send, id), unchecked);
  const item = { ...EMPTY_MEDIA, url: publicUrl };
  mediaPayload(item, token);
  return item;
}
