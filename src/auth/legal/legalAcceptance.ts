import { isRecord } from '../../core/json';
import { LEGAL_BUNDLE_VERSION } from './legalBundleFacts';
import { LEGAL_BUNDLE_SHA256, LEGAL_PRIVACY_SHA256, LEGAL_TERMS_SHA256 } from './legalDigests.generated';

/** Binds a user's agreement to exactly the texts that this build carries. */
export interface LegalAcceptance {
  legalBundleVersion: string;
  legalBundleSha256: string;
  termsAccepted: true;
  privacyAcknowledged: true;
  clientPlatform: string;
}

/** The server's refusal of an acceptance that is missing or of other texts. */
export const LEGAL_ACCEPTANCE_ERROR_CODE = 'LEGAL_ACCEPTANCE_REQUIRED';

export const LEGAL_ACCEPTANCE_CLIENT_PLATFORMS: readonly string[] = [
  'web',
  'h5',
  'ios',
  'android',
  'harmony',
  'wechat',
];

export const CURRENT_LEGAL_ACCEPTANCE = {
  legalBundleVersion: LEGAL_BUNDLE_VERSION,
  legalBundleSha256: LEGAL_BUNDLE_SHA256,
  termsSha256: LEGAL_TERMS_SHA256,
  privacySha256: LEGAL_PRIVACY_SHA256,
} as const;

export function isCurrentLegalAcceptance(
  acceptance: unknown,
  platforms: readonly string[] = LEGAL_ACCEPTANCE_CLIENT_PLATFORMS,
): boolean {
  return (
    isRecord(acceptance) &&
    acceptance.legalBundleVersion === LEGAL_BUNDLE_VERSION &&
    acceptance.legalBundleSha256 === LEGAL_BUNDLE_SHA256 &&
    acceptance.termsAccepted === true &&
    acceptance.privacyAcknowledged === true &&
    typeof acceptance.clientPlatform === 'string' &&
    platforms.includes(acceptance.clientPlatform)
  );
}

/** For each sign-in anew; the caller has made sure that the agreement is ticked. */
export function currentNativeLegalAcceptance(): LegalAcceptance {
  return {
    legalBundleVersion: LEGAL_BUNDLE_VERSION,
    legalBundleSha256: LEGAL_BUNDLE_SHA256,
    termsAccepted: true,
    privacyAcknowledged: true,
    clientPlatform: 'android',
  };
}
