import { isAhead } from '../core/dateTime';
import { isRecord } from '../core/json';
import { NonpaymentInputError, refusal } from '../core/messages/inputErrors';
import { OBJECT_STORAGE_DOMAIN } from '../core/settings';
import { is } from '../core/shape';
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

interface ExpectedGrant {
  isReference: (reference: string) => boolean;
  /** The file must lie below it. */
  folder: string;
  /** The sentences for a grant that isn't one or has expired, one that leads elsewhere, and one with odd headers. */
  faults: [invalid: string, address: string, headers: string];
}

/** Reads the permission to put one file into the object storage. */
export function readStorageGrant(reply: unknown, { isReference, folder, faults }: ExpectedGrant) {
  const [invalid, address, oddHeaders] = faults;
  const { reference, upload } = is
    .record({
      reference: is.string.where(isReference),
      upload: is.record({
        method: is.equal('PUT'),
        objectKey: is.string.where((key) => key.startsWith(folder)),
        uploadUrl: is.string,
        expiresAt: isAhead,
        headers: is.unknown,
      }),
    })
    .require(reply, refusal(invalid));
  const { uploadUrl: url, objectKey, headers } = upload;
  if (!isGrantedAddress(url, objectKey)) throw new NonpaymentInputError(address);
  if (!isGrantedHeaders(headers)) throw new NonpaymentInputError(oddHeaders);
  return { reference, url, headers };
}

export const isCredentialHeader = (name: string): boolean =>
  /^(?:authorization|cookie|proxy-authorization)$/i.test(name);
