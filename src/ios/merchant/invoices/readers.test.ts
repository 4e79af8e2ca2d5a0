import { expect, test } from 'vitest';

import { createSandbox } from '../../../../sandbox/sandbox';
import { fileReferenceOf, merchantInvoiceView } from '../../../../sandbox/world/merchantBooks';
import { OBJECT_STORAGE_DOMAIN, COS_STORAGE_DOMAIN } from '../../../core/settings';
import { testReader } from '../../../core/testing/replies';
import { untouchedInvoice } from '../../../merchant/testing/connectFinance';
import { addFile } from '../../../platform/files.node';
import { invoiceWorkspace } from './invoiceWorkspace';
import { checkedInvoiceUpload } from './manual/checkedInvoiceUpload';
import { inspectMerchantInvoiceFile } from './manual/invoiceFile';
import { blankDraft, checkedDraft } from './manual/manualDraft';
import { assertIssued, takesManualInvoice } from './manual/manualRules';
import { invoiceFingerprint, readMerchantInvoices } from './merchantInvoices';

const own = { merchantProfileId: 'm' };
const workspace = {
  merchant: { id: 'm', legalName: '书店', status: 'active', riskStatus: 'clear' },
  policy: { ...own, version: 1, processingMode: 'MANUAL_REVIEW', ordinaryEnabled: true },
  capability: { ...own, ordinaryAuthorized: true, specialAuthorized: false },
  taxItems: [{ ...own, id: 't', goodsName: '培训', active: true }],
  mappings: [{ ...own, businessType: 'course', taxItemId: 't', status: 'approved' }],
};
const invoice = merchantInvoiceView(untouchedInvoice(createSandbox().world));
const list = (...changes: object[]) =>
  readMerchantInvoices(
    changes.map((change) => ({ ...invoice, ...change })),
    invoice.merchantProfileId,
  );

const scope = { token: 't', accountId: 'a', communityId: 'c' };
const file = { sha256: 'a'.repeat(64), byteSize: 9 };
const objectKey = 'tax-invoices/c/invoice/i/one.pdf';
const EXPIRY = Date.parse('2999-01-01');
const grant = (upload: object = {}, claims: object = {}) => ({
  reference: fileReferenceOf(objectKey, {
    version: 1,
    communityId: 'c',
    uploaderUserId: 'a',
    targetType: 'invoice',
    targetId: 'i',
    mimeType: 'application/pdf',
    ...file,
    expiresAt: EXPIRY,
    ...claims,
  }),
  upload: {
    method: 'PUT',
    objectKey,
    uploadUrl: `https://b.${COS_STORAGE_DOMAIN}/${objectKey}`,
    headers: {},
    expiresAt: null,
    ...upload,
  },
});
const check = (result: unknown, allowExpired?: boolean) =>
  checkedInvoiceUpload(result, scope, 'i', file, allowExpired);

const owner = { communityId: 'c', merchantId: 'm', invoiceId: 'i' };
const draft = blankDraft('m', 'i', '{}');

testReader('the workspace', invoiceWorkspace, workspace, { ...workspace, capability: null });
testReader(
  'the invoices',
  (reply) =>
    readMerchantInvoices(reply, invoice.merchantProfileId).map(
      ({ id, amountMinor, version, generation }) => ({ id, amountMinor, version, generation }),
    ),
  [invoice],
);
testReader('a grant', check, grant({ expiresAt: '2998-01-01' }), grant());

test.each([
  [() => invoiceWorkspace({ ...workspace, capability: undefined }), '返回的资料暂时无法确认'],
  [() => invoiceWorkspace({ ...workspace, merchant: { id: 'x' } }), '商户开票策略与当前主体不一致'],
  [() => invoiceWorkspace({ ...workspace, capability: own }), '开票授权与当前商户不一致'],
  [() => invoiceWorkspace({ ...workspace, taxItems: [{ active: true }] }), '税目不属于当前商户'],
  [() => invoiceWorkspace({ ...workspace, mappings: [{}] }), '税目映射不属于当前商户'],
  [() => list(own), '票据不属于当前商户'],
  [() => list({ netAmountMinor: invoice.amountMinor + 1 }), '原票据金额或版本尚未确认'],
  [() => list({ version: 0 }), '原票据金额或版本尚未确认'],
  [() => list({}, {}), '票据记录重复'],
  [() => check({ ...grant(), reference: 'idoc1._w.x' }), '上传凭证无法确认'],
  [() => checkedDraft({ ...draft, number: '1\n' }, owner), '本机票据记录与当前商户不一致'],
  [() => checkedDraft({ ...draft, file }, owner), '本机票据文件记录无法确认'],
  [
    () => checkedDraft({ ...draft, upload: { ...file, objectKey, documentOperationId: invoice.id } }, owner),
    '本机原文件传输记录无法确认',
  ],
  [() => checkedDraft({ ...draft, requestStatus: 'prepared' }, owner), '本机原请求阶段无法确认'],
])('refusal %#', (read, sentence) => expect(read).toThrow(sentence));

test.each([
  [{ uploadUrl: `https://b.${OBJECT_STORAGE_DOMAIN}:8443/${objectKey}` }, {}],
  [{ uploadUrl: `https://not${OBJECT_STORAGE_DOMAIN}/${objectKey}` }, {}],
  [{ uploadUrl: `https://b.${OBJECT_STORAGE_DOMAIN}/other.pdf` }, {}],
  [{ headers: { 'X-OSS-Object-ACL': 'public-read' } }, {}],
  [{ headers: { Cookie: 'a' } }, {}],
  [{ expiresAt: '2001-01-01' }, {}],
  [{}, { uploaderUserId: 'b' }],
  [{}, { sha256: 'b'.repeat(64) }],
])('a grant with %j and %j is refused', (upload, claims) => {
  expect(() => check(grant(upload, claims))).toThrow('私有上传授权与原票据不一致');
});

test('a grant ends at the earlier of its two times', () => {
  expect(check(grant()).expiresAt).toBe(EXPIRY);
  expect(check(grant({ expiresAt: '2001-01-01' }), true).expiresAt).toBe(Date.parse('2001-01-01'));
});

test('the fingerprint has its own order, keeps null and leaves out what’s absent', () => {
  expect(invoiceFingerprint({ version: 2, orderId: null, id: 'i', itemName: '书' })).toBe(
    '{"id":"i","orderId":null,"version":2}',
  );
});

test('an invoice that somebody else has begun takes no PDF, and a delivery is told by its own data', () => {
  const changes = [{}, { providerApplicationId: 'p' }, { status: 'issued' }, { lifecycleStatus: 'ACCEPTED' }];
  expect(changes.map((change) => takesManualInvoice({ ...invoice, ...change }))).toEqual([
    true,
    false,
    false,
    false,
  ]);
  const sent = {
    ...blankDraft(invoice.merchantProfileId, invoice.id, invoiceFingerprint(invoice)),
    number: ' 7 ',
    document: check(grant()),
  };
  const issued = {
    ...invoice,
    status: 'issued',
    lifecycleStatus: 'DELIVERED',
    issuedAt: '2026-01-01',
    invoiceCode: '',
    invoiceNo: '7',
    invoiceFileReference: sent.document.reference,
  };
  assertIssued(issued, sent);
  expect(() => assertIssued({ ...issued, generation: 9 }, sent)).toThrow('原票据交付结果尚未确认');
});

test.each([
  ['a.pdf.txt', '%PDF-', 5, '请选择原始 PDF 电子发票'],
  ['a.PDF', '%PDF1', 5, '文件内容或大小已变化'],
  ['a.pdf', '%PDF-', 20_971_521, '电子发票 PDF 不能超过20MB'],
])('the file %s beginning %s, of %i bytes, is refused', async (name, start, size, sentence) => {
  await expect(inspectMerchantInvoiceFile({ name, uri: addFile(name, start.padEnd(size)) })).rejects.toThrow(
    sentence,
  );
});
