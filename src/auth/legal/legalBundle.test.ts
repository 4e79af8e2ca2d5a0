import { expect, test } from 'vitest';

import { legalDigests } from '../../../scripts/buildLegal';
import { currentNativeLegalAcceptance, isCurrentLegalAcceptance } from './legalAcceptance';
import { getLegalDocument, LEGAL_BUNDLE, LEGAL_DOCUMENTS } from './legalBundle';
import { createCanonicalLegalBundleText, createCanonicalLegalDocumentText } from './legalText';

test('the stored digests are those of the texts', () => {
  expect({
    documents: Object.fromEntries(LEGAL_DOCUMENTS.map(({ code, sha256 }) => [code, sha256])),
    bundle: LEGAL_BUNDLE.sha256,
  }).toEqual(legalDigests());
});

test('the bundle has its documents in order, with the clauses of major interest marked', () => {
  const shape = LEGAL_DOCUMENTS.map(({ code, sections }) => {
    const marked = sections.filter(({ majorInterest }) => majorInterest);
    return `${code} ${sections.length} ${marked.length}`;
  });
  expect(shape).toEqual([
    'terms 6 4',
    'privacy 7 6',
    'personal-information-list 4 2',
    'third-party-services 4 2',
    'minors 4 3',
    'content-community-rules 4 2',
    'intellectual-property 4 2',
    'paid-services-refunds 4 3',
    'community-membership 4 2',
    'creator-community-operator 4 3',
    'merchant-onboarding-settlement 4 4',
    'wechat-partner-service 5 4',
    'account-cancellation 4 2',
    'notifications-marketing 3 0',
    'cookies-local-storage 3 0',
    'complaints-appeals 4 2',
    'platform-rule-changes 4 3',
  ]);
  const paragraphs = LEGAL_DOCUMENTS.flatMap(({ sections }) =>
    sections.flatMap((section) => section.paragraphs),
  );
  expect(
    paragraphs.filter((paragraph) => paragraph !== paragraph.trim() || /[\r\n]/.test(paragraph)),
  ).toEqual([]);
  expect(getLegalDocument('notifications-marketing')?.hasMajorInterestClauses).toBe(false);
  expect(getLegalDocument('cookies')).toBeUndefined();
});

test('a document and the bundle have one canonical text', () => {
  const text = createCanonicalLegalDocumentText({
    code: 'a',
    title: '标题',
    summary: '摘要',
    audience: '所有人',
    category: '类',
    keywords: ['一', '二'],
    sections: [
      { heading: '甲', majorInterest: true, paragraphs: ['第一段', '第二段'] },
      { heading: '乙', paragraphs: ['末段　\u2028'] },
    ],
    operatorName: '某公司',
  });
  expect(text).toBe(`标题

文档代码：a
版本：2026.09.10-beta.1
状态：公测版
发布日期：2026-09-10
计划生效日：2026-09-17
运营主体：某公司
联系邮箱：support@zentrova.example
适用对象：所有人
分类：类
摘要：摘要
关键词：一、二

1. 甲
【重大利害关系条款】
第一段

第二段

2. 乙
末段
`);
  expect(createCanonicalLegalBundleText(LEGAL_BUNDLE, [{ code: 'a', version: 'v', sha256: 'f0' }])).toMatch(
    /^Zentrova协议与规则包\n版本：[^]*\n联系邮箱：[^\n]+\n文档数量：1\n1\. a \| v \| f0\n$/,
  );
});

test('only an acceptance of exactly this bundle counts', () => {
  const accepted = currentNativeLegalAcceptance();
  expect(isCurrentLegalAcceptance(accepted)).toBe(true);
  expect(isCurrentLegalAcceptance(accepted, ['web'])).toBe(false);
  const refused = [
    { ...accepted, legalBundleVersion: '2026.09.10-beta.2' },
    { ...accepted, legalBundleSha256: accepted.legalBundleSha256.toUpperCase() },
    { ...accepted, termsAccepted: 'true' },
    { ...accepted, privacyAcknowledged: undefined },
    { ...accepted, clientPlatform: 'desktop' },
    [accepted],
    null,
    undefined,
  ];
  expect(refused.filter((acceptance) => isCurrentLegalAcceptance(acceptance))).toEqual([]);
});
