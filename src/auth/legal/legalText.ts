import {
  LEGAL_BUNDLE_EFFECTIVE_AT,
  LEGAL_BUNDLE_PUBLISHED_AT,
  LEGAL_BUNDLE_STATUS,
  LEGAL_BUNDLE_VERSION,
  LEGAL_CONTACT_EMAIL,
  LEGAL_OPERATOR_NAME,
  type LegalBundleFacts,
} from './legalBundleFacts';

export interface LegalSection {
  readonly heading: string;
  /** The section holds clauses that weigh heavily on the user's rights. */
  readonly majorInterest?: true;
  /** One line each. */
  readonly paragraphs: readonly string[];
}

/** A document as it is written; everything else about it follows from the bundle. */
export interface LegalDocumentSource {
  readonly code: string;
  readonly title: string;
  readonly summary: string;
  readonly audience: string;
  readonly category: string;
  readonly keywords: readonly string[];
  readonly sections: readonly LegalSection[];
}

/**
 * The text that a document's digest is taken of. Every character counts: a change here changes what users
 * have agreed to.
 */
export function createCanonicalLegalDocumentText(
  document: LegalDocumentSource & Partial<LegalBundleFacts>,
): string {
  const { code, title, summary, audience, category, keywords, sections } = document;
  const lines = [
    title,
    '',
    `文档代码：${code}`,
    ...factLines(document),
    `适用对象：${audience}`,
    `分类：${category}`,
    `摘要：${summary}`,
    `关键词：${keywords.join('、')}`,
    '',
    ...sections.flatMap(({ heading, majorInterest, paragraphs }, index) => [
      `${index + 1}. ${heading}`,
      ...(majorInterest ? ['【重大利害关系条款】'] : []),
      ...paragraphs.flatMap((paragraph) => [paragraph, '']),
    ]),
  ];
  return `${lines.join('\n').trimEnd()}\n`;
}

/** The text that the whole bundle's digest is taken of. It covers the documents through their digests. */
export function createCanonicalLegalBundleText(
  bundle: LegalBundleFacts,
  documents: readonly { code: string; version: string; sha256: string }[],
): string {
  const lines = [
    'Zentrova协议与规则包',
    ...factLines(bundle),
    `文档数量：${documents.length}`,
    ...documents.map(({ code, version, sha256 }, index) => `${index + 1}. ${code} | ${version} | ${sha256}`),
  ];
  return `${lines.join('\n')}\n`;
}

function factLines({
  version = LEGAL_BUNDLE_VERSION,
  status = LEGAL_BUNDLE_STATUS,
  publishedAt = LEGAL_BUNDLE_PUBLISHED_AT,
  effectiveAt = LEGAL_BUNDLE_EFFECTIVE_AT,
  operatorName = LEGAL_OPERATOR_NAME,
  contactEmail = LEGAL_CONTACT_EMAIL,
}: Partial<LegalBundleFacts>): string[] {
  return [
    `版本：${version}`,
    `状态：${status}`,
    `发布日期：${publishedAt}`,
    `计划生效日：${effectiveAt}`,
    `运营主体：${operatorName}`,
    `联系邮箱：${contactEmail}`,
  ];
}
