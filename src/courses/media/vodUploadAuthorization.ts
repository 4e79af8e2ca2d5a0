import { NonpaymentInputError } from '../../core/messages/inputErrors';
import { serverNow } from '../../core/serverClock';
import { type Sha1, type SignedObjectPut, signObjectPut } from './signObjectPut';
import {
  isVideoType,
  lastsLongEnough,
  readAccessKey,
  readVodGrant,
  vodField,
  type VodUploadCredentials,
} from './vodCredentials';

const SHA1_BYTES = 20;

/** Turns the video service's credentials into a signed PUT, which takes the file straight to the storage. */
export async function vodUploadAuthorization(
  credentials: VodUploadCredentials,
  mimeType: string,
  sha1: Sha1,
  now = serverNow(),
): Promise<SignedObjectPut> {
  const { target, auth } = readVodGrant(credentials);
  if (!isVideoType(mimeType)) throw new NonpaymentInputError('视频文件类型无效');
  if (!lastsLongEnough(vodField(auth.Expiration), credentials, now)) {
    throw new NonpaymentInputError('视频上传授权即将过期，请查询原任务');
  }
  const key = readAccessKey(auth);
  return signObjectPut(target, key, { mimeType, now, sha1: async (bytes) => wholeDigest(await sha1(bytes)) });
}

function wholeDigest(digest: Uint8Array): Uint8Array {
  if (digest.length !== SHA1_BYTES) throw new NonpaymentInputError('视频签名摘要不可用');
  return digest;
}
