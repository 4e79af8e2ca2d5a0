import type { UploadLease } from './transferCourseFile';
import type { AccessKey, ObjectTarget } from './vodCredentials';

export type Sha1 = (bytes: Uint8Array) => Promise<Uint8Array>;

/** The signature covers the type, the date and the token, so the PUT must carry exactly these headers. */
export interface SignedObjectPut extends UploadLease {
  headers: Record<'Content-Type' | 'Date' | 'x-oss-security-token' | 'Authorization', string>;
}

const BLOCK_BYTES = 64;

const base64Bytes = (bytes: Uint8Array) => btoa(String.fromCharCode(...bytes));

/** Signs a PUT with the object storage's header signature, version 1. */
export async function signObjectPut(
  { endpoint, bucket, objectKey }: ObjectTarget,
  { id, secret, securityToken }: AccessKey,
  { mimeType, now, sha1 }: { mimeType: string; now: number; sha1: Sha1 },
): Promise<SignedObjectPut> {
  const date = new Date(now).toUTCString();
  // The empty line stands for Content-MD5. The key is signed as it is, and escaped only in the address.
  const lines = [
    'PUT',
    '',
    mimeType,
    date,
    `x-oss-security-token:${securityToken}`,
    `/${bucket}/${objectKey}`,
  ];
  const utf8 = new TextEncoder();
  const signature = await hmacSha1(utf8.encode(secret), utf8.encode(lines.join('\n')), sha1);
  return {
    url: `https://${bucket}.${endpoint.hostname}/${objectKey.split('/').map(encodeURIComponent).join('/')}`,
    headers: {
      'Content-Type': mimeType,
      Date: date,
      'x-oss-security-token': securityToken,
      Authorization: `OSS ${id}:${base64Bytes(signature)}`,
    },
  };
}

/** HMAC as in RFC 2104. The phone offers the digest alone. */
async function hmacSha1(key: Uint8Array, message: Uint8Array, sha1: Sha1): Promise<Uint8Array> {
  const block = new Uint8Array(BLOCK_BYTES);
  block.set(key.length > BLOCK_BYTES ? await sha1(key) : key);
  const digest = (pad: number, bytes: Uint8Array) =>
    sha1(Uint8Array.from([...block.map((byte) => byte ^ pad), ...bytes]));
  return digest(0x5c, await digest(0x36, message));
}
