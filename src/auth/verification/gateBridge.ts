/*
 * Settles which origin may verify, builds the page's address from it, and reads the notices that
 * come back to the gate. The same origin, purpose and nonce that went into the address are needed
 * again to judge each notice. The sender's address is checked first, then the text is tried as a
 * ready message and after that as a token message; whatever fits neither is refused with a text
 * for the user.
 */
import { parseJsonRecord } from '../../core/json';
import { PRODUCTION_WEB_ORIGIN } from '../../core/settings';
import { parseUrl } from '../../core/url';
import {
  validBridgeMessage,
  validBridgeReadyMessage,
  type HumanVerificationGrant,
} from './verificationGrant';
import { isOriginUrl, VERIFICATION_PATH } from './verificationRequest';

/** The origin whose page verifies; null when the build names something that is no https origin. */
export function resolveBridgeOrigin(webOrigin = PRODUCTION_WEB_ORIGIN): string | null {
  const url = parseUrl(webOrigin);
  return url && isOriginUrl(url) ? url.origin : null;
}

export function verificationUrl(bridgeOrigin: string, purpose: string, nonce: string): string {
  return `${bridgeOrigin}${VERIFICATION_PATH}?platform=android&purpose=${purpose}&nonce=${nonce}`;
}

export type GateNotice =
  | { kind: 'ready' }
  | { kind: 'token'; grant: HumanVerificationGrant }
  | { kind: 'refused'; message: string };

/** What a notice of the frame means to the gate that opened it. */
export function readGateNotice(
  { text, sourceUrl }: { text: string; sourceUrl: string },
  { bridgeOrigin, purpose, nonce }: { bridgeOrigin: string; purpose: string; nonce: string },
): GateNotice {
  // Without a nonce nothing ties a notice to this opening of the gate, so an empty one is refused
  // before the text is even parsed.
  if (!nonce || !isAllowedNavigation(sourceUrl, bridgeOrigin)) {
    return { kind: 'refused', message: '安全验证来源无效' };
  }
  const notice = parseJsonRecord(text);
  if (validBridgeReadyMessage(notice, purpose, nonce)) return { kind: 'ready' };
  return validBridgeMessage(notice, purpose, nonce)
    ? { kind: 'token', grant: notice }
    : { kind: 'refused', message: '安全验证返回数据无效，请重新验证' };
}

/**
 * The query is left out of the comparison, because purpose and nonce are matched in the notice
 * itself. User name and password need their own test, since a URL's origin does not contain them.
 */
function isAllowedNavigation(address: string, bridgeOrigin: string): boolean {
  const url = parseUrl(address);
  return (
    url !== null &&
    url.origin === bridgeOrigin &&
    url.pathname === VERIFICATION_PATH &&
    !url.username &&
    !url.password
  );
}
