export const LEGAL_BUNDLE_VERSION = '2026.09.10-beta.1';
export const LEGAL_BUNDLE_STATUS = '公测版';
export const LEGAL_BUNDLE_PUBLISHED_AT = '2026-09-10';
export const LEGAL_BUNDLE_EFFECTIVE_AT = '2026-09-17';
export const LEGAL_OPERATOR_NAME = 'Zentrova（示例）科技有限公司';
export const LEGAL_CONTACT_EMAIL = 'support@zentrova.example';

/** What all documents of the bundle have in common. */
export interface LegalBundleFacts {
  readonly version: string;
  readonly status: string;
  readonly publishedAt: string;
  readonly effectiveAt: string;
  readonly operatorName: string;
  readonly contactEmail: string;
}

export const LEGAL_BUNDLE_FACTS: LegalBundleFacts = {
  version: LEGAL_BUNDLE_VERSION,
  status: LEGAL_BUNDLE_STATUS,
  publishedAt: LEGAL_BUNDLE_PUBLISHED_AT,
  effectiveAt: LEGAL_BUNDLE_EFFECTIVE_AT,
  operatorName: LEGAL_OPERATOR_NAME,
  contactEmail: LEGAL_CONTACT_EMAIL,
};
