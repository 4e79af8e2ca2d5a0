import { ensure } from '../../../core/ensure';
import { serverNow } from '../../../core/serverClock';
import { is } from '../../../core/shape';
import { type SignedObjectPut, signObjectPut } from '../../../courses/media/signObjectPut';
import {
  isVideoType,
  lastsLongEnough,
  readAccessKey,
  readVodGrant,
  vodField,
  type VodUploadCredentials,
} from '../../../courses/media/vodCredentials';
import { deviceCrypto } from '../../../platform/deviceCrypto';

export const vodCredentials = is.record({
  uploadAddress: is.string,
  uploadAuth: is.string,
  expiresAt: is.optional(is.nullable(is.string)),
});

const sha1 = (bytes: Uint8Array) => deviceCrypto.digest('SHA-1', bytes);

/** Signs the PUT that takes a video straight to the storage. The type is the picked file's, never the server's. */
export async function vodPutAuthorization(
  credentials: VodUploadCredentials,
  contentType: string,
  now = serverNow(),
): Promise<SignedObjectPut> {
  const { target, auth } = readVodGrant(credentials);
  const key = readAccessKey(auth);
  ensure(lastsLongEnough(vodField(auth.Expiration), credentials, now), '视频临时授权即将过期，请刷新原任务');
  ensure(isVideoType(contentType), '视频类型不支持');
  return signObjectPut(target, key, { mimeType: contentType, now, sha1 });
}
