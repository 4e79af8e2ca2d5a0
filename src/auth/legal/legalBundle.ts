import { accountCancellation } from './documents/accountCancellation';
import { communityMembership } from './documents/communityMembership';
import { complaintsAppeals } from './documents/complaintsAppeals';
import { contentCommunityRules } from './documents/contentCommunityRules';
import { cookiesLocalStorage } from './documents/cookiesLocalStorage';
import { creatorCommunityOperator } from './documents/creatorCommunityOperator';
import { intellectualProperty } from './documents/intellectualProperty';
import { merchantOnboardingSettlement } from './documents/merchantOnboardingSettlement';
import { minors } from './documents/minors';
import { notificationsMarketing } from './documents/notificationsMarketing';
import { paidServicesRefunds } from './documents/paidServicesRefunds';
import { personalInformationList } from './documents/personalInformationList';
import { platformRuleChanges } from './documents/platformRuleChanges';
import { privacy } from './documents/privacy';
import { terms } from './documents/terms';
import { thirdPartyServices } from './documents/thirdPartyServices';
import { wechatPartnerService } from './documents/wechatPartnerService';
import { LEGAL_BUNDLE_FACTS, type LegalBundleFacts } from './legalBundleFacts';
import { LEGAL_BUNDLE_SHA256, LEGAL_DOCUMENT_SHA256 } from './legalDigests.generated';
import { createCanonicalLegalDocumentText, type LegalDocumentSource } from './legalText';

export interface LegalDocument extends LegalDocumentSource, LegalBundleFacts {
  readonly hasMajorInterestClauses: boolean;
  readonly plainText: string;
  readonly sha256: string;
}

export interface LegalBundle extends LegalBundleFacts {
  readonly sha256: string;
}

/** Without the texts: what a list of the documents shows. */
export type LegalManifestEntry = Omit<
  LegalDocument,
  'sections' | 'plainText' | 'operatorName' | 'contactEmail'
>;

/** In the order that the bundle's digest is made of. */
export const LEGAL_DOCUMENTS: readonly LegalDocument[] = [
  terms,
  privacy,
  personalInformationList,
  thirdPartyServices,
  minors,
  contentCommunityRules,
  intellectualProperty,
  paidServicesRefunds,
  communityMembership,
  creatorCommunityOperator,
  merchantOnboardingSettlement,
  wechatPartnerService,
  accountCancellation,
  notificationsMarketing,
  cookiesLocalStorage,
  complaintsAppeals,
  platformRuleChanges,
].map((source) => {
  const document = { ...source, ...LEGAL_BUNDLE_FACTS };
  return {
    ...document,
    hasMajorInterestClauses: source.sections.some(({ majorInterest }) => majorInterest),
    plainText: createCanonicalLegalDocumentText(document),
    sha256: LEGAL_DOCUMENT_SHA256[source.code] ?? '',
  };
});

export const LEGAL_BUNDLE: LegalBundle = { ...LEGAL_BUNDLE_FACTS, sha256: LEGAL_BUNDLE_SHA256 };

export const LEGAL_DOCUMENT_CODES: readonly string[] = LEGAL_DOCUMENTS.map(({ code }) => code);

export const LEGAL_DOCUMENT_MANIFEST: readonly LegalManifestEntry[] = LEGAL_DOCUMENTS.map((document) => ({
  code: document.code,
  title: document.title,
  summary: document.summary,
  audience: document.audience,
  category: document.category,
  keywords: document.keywords,
  version: document.version,
  publishedAt: document.publishedAt,
  effectiveAt: document.effectiveAt,
  status: document.status,
  hasMajorInterestClauses: document.hasMajorInterestClauses,
  sha256: document.sha256,
}));

export function getLegalDocument(code: string): LegalDocument | undefined {
  return LEGAL_DOCUMENTS.find((document) => document.code === code);
}
