import { normalizeAndroidNativeUuid } from '../../core/secureIds';
import { deviceCrypto } from '../../platform/deviceCrypto';
import type { DeviceCrypto } from '../../platform/ports';
import { isHumanVerificationNonce } from './verificationRequest';

/** Binds one opening of the verification to its page and messages. Empty where the phone has no random source. */
export function createHumanVerificationNonce(
  source: Pick<DeviceCrypto, 'randomUuid' | 'randomBytes'> = deviceCrypto,
): string {
  return (
    nonceFrom(() => normalizeAndroidNativeUuid(source.randomUuid())) ||
    nonceFrom(() => hex(source.randomBytes(24)))
  );
}

function nonceFrom(make: () => string): string {
  try {
    const nonce = make();
    return isHumanVerificationNonce(nonce) ? nonce : '';
  } catch {
    return '';
  }
}

const hex = (bytes: Uint8Array) => Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('');
