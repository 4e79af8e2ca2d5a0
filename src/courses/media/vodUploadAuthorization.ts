import { NonpaymentInputError } from '../../core/messages/inputErrors';
import { type Sha1, type SignedObjectPut, signObjectPut } from './signObjectPut';
import { isPlainHttps } from './verifyCourseUploadUrl';
import {
  decodeVodRecord,
  isStorageTarget,
  isVideoType,
  isVodField,
  lastsLongEnough,
  type VodUploadCredentials,
} from './vodCredentials';

const SHA1_BYTES = 20;

/** Turns the video service's credentials into a signed PUT, which takes the file straight to the storage. */
export async function vodUploadAuthorization(
  credentials: VodUploadCredentials,
  mimeType: string,
  sha1: Sha1,
  now = Date.now(),
): Promise<SignedObjectPut> {
  const address = decodeVodRecord(credentials.uploadAddress);
  const auth = decodeVodRecord(credentials.uploadAuth);
  if (!address || !auth) throw new NonpaymentInputError('视频临时授权格式无效');

  const endpointText = field(address.Endpoint);
  const target = {
    endpoint: new URL(endpointText),
    bucket: field(address.Bucket),
    objectKey: field(address.FileName),
  };
  if (!isPlainHttps(endpointText, target.endpoint) || !isStorageTarget(target)) {
    throw new NonpaymentInputError('视频上传目标不安全');
  }
  if (!isVideoType(mimeType)) throw new NonpaymentInputError('视频文件类型无效');
  if (!lastsLongEnough(field(auth.Expiration), credentials, now)) {
    throw new NonpaymentInputError('视频上传授权即将过期，请查询原任务');
  }
  const key = {
    secret: field(auth.AccessKeySecret),
    securityToken: field(auth.SecurityToken),
    id: field(auth.AccessKeyId),
  };
  return signObjectPut(target, key, { mimeType, now, sha1: async (bytes) => wholeDigest(await sha1(bytes)) });
}

function field(value: unknown): string {
  if (!isVodField(value)) throw new NonpaymentInputError('视频临时授权字段无效');
  return value;
}

function wholeDigest(digest: Uint8Array): Uint8Array {
  if (digest.length !== SHA1_BYTES) throw new NonpaymentInputError('视频签名摘要不可用');
  return digest;
}
