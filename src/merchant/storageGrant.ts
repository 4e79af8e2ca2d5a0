import { isRecord } from '../core/json';
import { OBJECT_STORAGE_DOMAIN } from '../core/settings';
import { isBareHttps, parseUrl } from '../core/url';

const HEADER_NAME = /^(?:content-type|x-oss-[a-z0-9-]+)$/i;

/** Whether an upload leads to this very object in the object storage, and nowhere else. */
export function isGrantedAddress(uploadUrl: string, objectKey: string): boolean {
  const url = parseUrl(uploadUrl);
  if (!url || !isBareHttps(uploadUrl) || url.port !== '') return false;
  if (!url.hostname.endsWith(`.${OBJECT_STORAGE_DOMAIN}`)) return false;
  try {
    return decodeURIComponent(url.pathname).endsWith(`/${objectKey}`);
  } catch {
    return false;
  }
}

/** An upload carries its type and the storage's own headers, and never a credential. */
export const isGrantedHeaders = (headers: unknown): headers is Record<string, string> =>
  isRecord(headers) &&
  Object.entries(headers).every(
    ([name, value]) => HEADER_NAME.test(name) && typeof value === 'string' && !/[\r\n]/.test(value),
  );

export const isCredentialHeader = (name: string): boolean =>
  /^(?:authorization|cookie|proxy-authorization)$/i.test(name);
