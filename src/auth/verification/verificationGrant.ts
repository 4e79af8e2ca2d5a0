/*
 * Checks the token at both ends of its way from the server to the gate. A server reply is reduced
 * to a grant, the grant is written into a notice with purpose and nonce, and the gate's side
 * validates that notice again with the same limits. Writer and validator must agree on the exact
 * keys, so a field added to one has to be added to the other.
 */
import { hasExactKeys, isRecord, isSafeInteger } from '../../core/json';
import { boundedString } from './boundedString';

/** What the server gives for a proof. The token goes with one request, within so many seconds. */
export interface HumanVerificationGrant {
  verificationToken: string;
  expiresInSeconds: number;
}

const READY = 'ztv-security-verification-ready';
const LONGEST_GRANT_SECONDS = 300;

/**
 * Copies just the two known fields, so extra ones in the reply are dropped here and can't spoil
 * the exact keys of the notice.
 */
export function parseAndroidHumanVerificationResult(reply: unknown): HumanVerificationGrant | null {
  if (!isRecord(reply) || reply.verified !== true) return null;
  const verificationToken = boundedString(reply.verificationToken, 24, 256);
  const { expiresInSeconds } = reply;
  return verificationToken && isSafeInteger(expiresInSeconds, 1, LONGEST_GRANT_SECONDS)
    ? { verificationToken, expiresInSeconds }
    : null;
}

// The notices that a frame hands to its gate: 'the page is there' and 'here is the token'.

export const readyNotice = (purpose: string, nonce: string) =>
  JSON.stringify({ type: READY, purpose, nonce });

/**
 * Purpose and nonce come after the grant in the spread and so can't be replaced by it.
 */
export const tokenNotice = (grant: HumanVerificationGrant, purpose: string, nonce: string) =>
  JSON.stringify({ ...grant, purpose, nonce });

export function validBridgeReadyMessage(notice: unknown, purpose: string, nonce: string): boolean {
  return (
    isRecord(notice) &&
    hasExactKeys(notice, ['nonce', 'purpose', 'type']) &&
    notice.type === READY &&
    notice.purpose === purpose &&
    notice.nonce === nonce
  );
}

/**
 * Accepts tokens of 24 to 256 characters and 1 to 300 seconds: 300 passes, 301 does not. As a type
 * guard it lets the caller use the notice itself as the grant.
 */
export function validBridgeMessage(
  notice: unknown,
  purpose: string,
  nonce: string,
): notice is HumanVerificationGrant {
  if (!isRecord(notice)) return false;
  const { verificationToken: token } = notice;
  return (
    hasExactKeys(notice, ['expiresInSeconds', 'nonce', 'purpose', 'verificationToken']) &&
    typeof token === 'string' &&
    token.length >= 24 &&
    token.length <= 256 &&
    isSafeInteger(notice.expiresInSeconds, 1, LONGEST_GRANT_SECONDS) &&
    notice.purpose === purpose &&
    notice.nonce === nonce
  );
}
