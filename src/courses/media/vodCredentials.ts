import { type JsonRecord, parseJsonRecord } from '../../core/json';
import { OBJECT_STORAGE_DOMAIN } from '../../core/settings';

/** The video service's leave for one upload. Address and authorization are each a JSON record in Base64. */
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

const MAX_ENCODED_LENGTH = 32_768;
const MAX_FIELD_LENGTH = 4096;
const MAX_KEY_LENGTH = 1024;
const LEAST_TIME_LEFT_MS = 60_000;

/** The record in a text of strict Base64, or null. */
export function decodeVodRecord(text: unknown): JsonRecord | null {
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
export const isVodField = (value: unknown): value is string =>
  typeof value === 'string' && value.length <= MAX_FIELD_LENGTH && /^[!-~\u0080-\uffff]+$/.test(value);

/** Whether the target is an object in a bucket of the cloud vendor. Its scheme, user and port are the caller's to check. */
export function isStorageTarget({ endpoint, bucket, objectKey }: ObjectTarget): boolean {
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
