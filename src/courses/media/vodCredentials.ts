import { type JsonRecord, parseJsonRecord } from '../../core/json';
import { NonpaymentInputError } from '../../core/messages/inputErrors';
import { OBJECT_STORAGE_DOMAIN } from '../../core/settings';
import { isPlainHttps } from '../../core/uploadUrl';

/** The video service's permission for one upload. Address and authorization are each a JSON record in Base64. */
export interface VodUploadCredentials {
  uploadAddress: string;
  uploadAuth: string;
  expiresAt?: string | null;
}

/** Where the video service wants the file. */
export interface ObjectTarget {
  endpoint: URL;
  bucket: string;
  objectKey: string;
}

export interface AccessKey {
  id: string;
  secret: string;
  securityToken: string;
}

const MAX_ENCODED_LENGTH = 32_768;
const MAX_FIELD_LENGTH = 4096;
const MAX_KEY_LENGTH = 1024;
const LEAST_TIME_LEFT_MS = 60_000;

/** The record in a text of strict Base64, or null. */
function decodeVodRecord(text: unknown): JsonRecord | null {
  if (typeof text !== 'string' || text.length > MAX_ENCODED_LENGTH) return null;
  if (text.length % 4 !== 0 || !/^[A-Za-z\d+/]+={0,2}$/.test(text)) return null;
  try {
    const bytes = Uint8Array.from(atob(text), (byte) => byte.charCodeAt(0));
    return parseJsonRecord(new TextDecoder('utf-8', { fatal: true }).decode(bytes));
  } catch {
    return null;
  }
}

/** Fields go into headers and into the signed text, where a blank or a line break would change the meaning. */
export function vodField(value: unknown): string {
  if (typeof value === 'string' && value.length <= MAX_FIELD_LENGTH && /^[!-~\u0080-\uffff]+$/.test(value))
    return value;
  throw new NonpaymentInputError('视频临时授权字段无效');
}

/** Whether the target is an object in a bucket of the cloud vendor. */
function isStorageTarget({ endpoint, bucket, objectKey }: ObjectTarget): boolean {
  return (
    endpoint.pathname === '/' &&
    endpoint.search === '' &&
    /^oss-[a-z\d-]+\.(.+)$/.exec(endpoint.hostname)?.[1] === OBJECT_STORAGE_DOMAIN &&
    /^[a-z\d][a-z\d-]{1,61}[a-z\d]$/.test(bucket) &&
    objectKey.length <= MAX_KEY_LENGTH &&
    !objectKey.includes('\\') &&
    objectKey.split('/').every((segment) => !['', '.', '..'].includes(segment))
  );
}

/** The checked target, and the record that holds the access key with its end. */
export function readVodGrant(credentials: VodUploadCredentials): { target: ObjectTarget; auth: JsonRecord } {
  const address = decodeVodRecord(credentials.uploadAddress);
  const auth = decodeVodRecord(credentials.uploadAuth);
  if (!address || !auth) throw new NonpaymentInputError('视频临时授权格式无效');

  const endpointText = vodField(address.Endpoint);
  const target = {
    endpoint: new URL(endpointText),
    bucket: vodField(address.Bucket),
    objectKey: vodField(address.FileName),
  };
  if (!isPlainHttps(endpointText, target.endpoint) || !isStorageTarget(target)) {
    throw new NonpaymentInputError('视频上传目标不安全');
  }
  return { target, auth };
}

export const readAccessKey = (auth: JsonRecord): AccessKey => ({
  id: vodField(auth.AccessKeyId),
  secret: vodField(auth.AccessKeySecret),
  securityToken: vodField(auth.SecurityToken),
});

export const isVideoType = (mimeType: string): boolean => /^video\/[a-z\d.+-]+$/.test(mimeType);

/** Whether the access key, and the grant where it names an end of its own, last long enough to begin. */
export function lastsLongEnough(
  expiration: string,
  { expiresAt }: VodUploadCredentials,
  now: number,
): boolean {
  const lasts = (time: string) => Date.parse(time) > now + LEAST_TIME_LEFT_MS;
  return lasts(expiration) && (!expiresAt || lasts(expiresAt));
}
