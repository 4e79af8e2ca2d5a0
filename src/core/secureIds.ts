import { deviceCrypto } from '../platform/deviceCrypto';
import { isUuidV4 } from './ids';

/** A lower-case version-4 UUID from the phone's secure source, or "" when there is none to be had. */
export function createAndroidSecureUuid(): string {
  try {
    const uuid: unknown = deviceCrypto.randomUuid();
    return isUuidV4(uuid) ? uuid.toLowerCase() : '';
  } catch {
    return '';
  }
}

/** A secure UUID as 32 hexadecimal digits, or "". */
export function createAndroidSecureNonce(): string {
  return normalizeAndroidNativeUuid(createAndroidSecureUuid());
}

/** The 32 digits of a version-4 UUID; "" for anything else. */
export function normalizeAndroidNativeUuid(value: unknown): string {
  return isUuidV4(value) ? value.replaceAll('-', '').toLowerCase() : '';
}
