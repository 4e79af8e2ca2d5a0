import { isPlainHttpsUrl, VERIFICATION_PATH } from '../../auth/verification/verificationRequest';
import { resolveBridgeOrigin } from '../../auth/verification/gateBridge';
import { parseJsonRecord } from '../../core/json';
import { PRODUCTION_WEB_ORIGIN, TEST_WEB_ORIGIN } from '../../core/settings';
import { type Checked, is } from '../../core/shape';
import { parseUrl } from '../../core/url';

export const READY = 'ztv-security-verification-ready';
export const ERROR = 'ztv-security-verification-error';
export const LAYOUT = 'ztv-security-verification-layout';
export const PAGE_HEIGHT = { min: 64, max: 300 };
const LONGEST_MESSAGE = 2048;

/** Null for anything but the bare origin of the platform's own site. */
export function resolveIOSVerificationOrigin(webOrigin: string): string | null {
  const origin = resolveBridgeOrigin(webOrigin);
  return [PRODUCTION_WEB_ORIGIN, TEST_WEB_ORIGIN].some((own) => resolveBridgeOrigin(own) === origin)
    ? origin
    : null;
}

export const iosVerificationUrl = (origin: string, purpose: string, nonce: string): string =>
  `${origin}${VERIFICATION_PATH}?platform=ios&purpose=${purpose}&nonce=${nonce}`;

export function isIOSVerificationNavigation(address: string, verificationUrl: string): boolean {
  const url = parseUrl(address);
  return url !== null && isPlainHttpsUrl(url) && url.href === verificationUrl;
}

function messageOf(purpose: string, nonce: string) {
  const ours = { purpose: is.equal(purpose), nonce: is.equal(nonce) };
  return is.either(
    is.exact({ ...ours, type: is.oneOf([READY, ERROR]) }),
    is.exact({ ...ours, type: is.equal(LAYOUT), height: is.integer(PAGE_HEIGHT.min, PAGE_HEIGHT.max) }),
    is.exact({ ...ours, verificationToken: is.text(24, 256), expiresInSeconds: is.integer(1, 300) }),
  );
}

export type IOSVerificationMessage = Checked<typeof messageOf>;

export function parseIOSVerificationMessage(
  data: string,
  purpose: string,
  nonce: string,
): IOSVerificationMessage | null {
  return data.length > LONGEST_MESSAGE ? null : messageOf(purpose, nonce).read(parseJsonRecord(data));
}
