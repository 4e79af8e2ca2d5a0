import { expect, test } from 'vitest';

import { createSandbox } from '../../../../sandbox/sandbox';
import { corporateWithdrawalView } from '../../../../sandbox/world/corporateWithdrawals';
import { earningsOf } from '../../../../sandbox/world/earnings';
import { kycContext } from '../../../../sandbox/world/kyc';
import { legacyWithdrawalView, personalWithdrawalView } from '../../../../sandbox/world/withdrawals';
import { API_URL } from '../../../core/api';
import { testReader } from '../../../core/testing/replies';
import { parseKycSubmissionContext, parseKycSubmissionReceipt } from '../kyc/kycReplies';
import { readMaterialGrant } from '../kyc/uploadKycMaterial';
import { earningsRead, kycRead, withdrawalCapability, withdrawalRecord } from './earningsReads';
import { readDocumentProof, readInvoiceGrant } from './invoice/corporateInvoiceClient';

const { world } = createSandbox();
const me = world.accounts.lin.id;
const scope = { accountId: me, token: 'secret-token' };
const ID = 'abcdef00-0000-4000-8000-000000000001';
const [PAST, LATER] = ['2020-01-01T00:00:00Z', '2999-01-01T00:00:00Z'];
const STORAGE = 'https://files.oss-cn-hangzhou.aliyuncs.com';

const earnings = earningsOf(world, me);
const context = kycContext(world, me);
const profile = context.profile!;
const personal = personalWithdrawalView(world.withdrawals.personal[0]!);
const corporate = { ...corporateWithdrawalView(world.corporateWithdrawals[0]!), userId: undefined };
const terms = { enabled: true, currency: 'CNY', singleAdminReview: true, minimumMinor: 100 };
const personalTerms = { ...terms, payoutMethod: 'personal_wechat', nativeEnabled: false, maximumMinor: 100 };
const receipt = {
  userId: me,
  requestId: ID,
  state: 'submitted',
  profileId: ID,
  submittedAt: PAST,
  resolvedAt: PAST,
};
const cancelled = { ...receipt, state: 'cancelled', profileId: null, submittedAt: null };

const KEY = `kyc/${me}/identity_front/12345678.jpg`;
const INVOICE = `/kyc/${me}/corporate-withdrawals/${ID}/invoice/${ID}.pdf`;
const put = { method: 'PUT', expiresAt: LATER, headers: { 'Content-Type': 'image/jpeg' } };
const materialGrant = (upload = {}) => ({
  reference: 'kdoc1.a',
  upload: { ...put, objectKey: KEY, uploadUrl: `${STORAGE}/${KEY}`, ...upload },
});
const invoiceGrant = (upload = {}) => ({
  documentId: ID,
  upload: { ...put, uploadUrl: STORAGE + INVOICE, ...upload },
});

const read = {
  earnings: (reply: unknown) => earningsRead(reply, me),
  kyc: (reply: unknown) => kycRead(reply, me),
  terms: (reply: unknown) => withdrawalCapability(reply, 'personal'),
  personal: (reply: unknown) => withdrawalRecord(reply, 'personal', me),
  corporate: (reply: unknown) => withdrawalRecord(reply, 'corporate', me),
  receipt: (reply: unknown) => parseKycSubmissionReceipt(reply, scope, ID),
  material: (reply: unknown) => readMaterialGrant(reply, scope, 'identity_front', 'image/jpeg'),
  invoice: (reply: unknown) => readInvoiceGrant(reply, me, ID),
};

testReader('earnings', read.earnings, earnings);
testReader('a profile', read.kyc, profile, null);
testReader('payout terms', read.terms, personalTerms);
testReader('a personal application', read.personal, personal);
testReader('a corporate application', read.corporate, corporate);
testReader(
  'an old application',
  (reply) => withdrawalRecord(reply, 'history', me),
  legacyWithdrawalView(world.withdrawals.legacy[0]!),
);
testReader('a submission context', (reply) => parseKycSubmissionContext(reply, me).profileToken, {
  ...context,
  profile: null,
});
testReader('a receipt', read.receipt, receipt, cancelled, null);
testReader('a material’s grant', read.material, materialGrant());
testReader('an invoice’s grant', (reply) => read.invoice(reply).upload.uploadUrl, invoiceGrant());
testReader('a document’s address', readDocumentProof, { downloadUrl: STORAGE, expiresAt: LATER });

test.each<[keyof typeof read, unknown, string]>([
  ['earnings', { ...earnings, ownerUserId: ID }, '收益账户与当前账号不一致'],
  ['earnings', { ...earnings, testDiamonds: null }, '收益账户与当前账号不一致'],
  ['kyc', { ...profile, userId: ID }, '实名资料与当前账号不一致'],
  ['kyc', { ...profile, reviewedAt: undefined }, '返回的资料暂时无法确认'],
  ['kyc', { ...profile, documents: { identityFront: true } }, '认证材料状态暂时无法确认'],
  ['terms', { ...personalTerms, maximumMinor: 99 }, '个人出款条件暂时无法确认'],
  ['terms', { ...personalTerms, nativeEnabled: true }, '个人出款条件暂时无法确认'],
  ['personal', { ...personal, userId: undefined }, '提现记录与当前账号不一致'],
  ['corporate', { ...corporate, userId: ID }, '提现记录与当前账号不一致'],
  ['personal', { ...personal, amountMinor: 0 }, '提现金额暂时无法确认'],
  ['receipt', { ...receipt, userId: ID }, '回执与当前账号、编号或状态不符'],
  ['receipt', { ...receipt, requestId: me }, '回执与当前账号、编号或状态不符'],
  ['receipt', { ...cancelled, profileId: ID }, '回执与当前账号、编号或状态不符'],
  ['material', materialGrant({ objectKey: KEY.replace('.jpg', '.jpeg') }), '材料授权'],
  ['material', materialGrant({ objectKey: KEY.replace('12345678', '1234567') }), '材料授权'],
  ['material', materialGrant({ objectKey: KEY.replace(me, ID) }), '材料授权'],
  ['material', materialGrant({ expiresAt: PAST }), '材料授权'],
  ['material', materialGrant({ uploadUrl: `${STORAGE}/more/${KEY}` }), '上传地址'],
  ['material', materialGrant({ uploadUrl: `${STORAGE}:8443/${KEY}` }), '上传地址'],
  ['material', materialGrant({ uploadUrl: `https://notaliyuncs.com/${KEY}` }), '上传地址'],
  ['material', materialGrant({ uploadUrl: `https://b.ci.r.myqcloud.com/${KEY}` }), '上传地址'],
  ['material', materialGrant({ headers: { ...put.headers, 'x-cookie-a': '1' } }), '传送头'],
  ['material', materialGrant({ headers: { ...put.headers, 'x-a': 'a secret-token' } }), '传送头'],
  ['material', materialGrant({ headers: { 'content-type': 'image/jpeg; a=b' } }), '传送头'],
  ['invoice', invoiceGrant({ uploadUrl: `https://elsewhere.example${INVOICE}` }), '不要重复上传'],
  ['invoice', invoiceGrant({ uploadUrl: STORAGE + INVOICE.replace(me, ID) }), '不要重复上传'],
  ['invoice', invoiceGrant({ headers: { AUTHORIZATION: 'a' } }), '票据上传授权未确认'],
])('%s reply %# is refused', (reader, reply, sentence) => {
  expect(() => read[reader](reply)).toThrow(sentence);
});

test.each([
  `${STORAGE}:443/${KEY}`,
  `https://b-1.cos.ap-x.myqcloud.com/${KEY}?a=1`,
  `${API_URL}/files/${KEY}`,
])('a material may go to %s', (uploadUrl) =>
  expect(read.material(materialGrant({ uploadUrl })).uploadUrl).toBe(uploadUrl),
);

test('cards show debts and unknown states, and no note that isn’t meant for members', () => {
  expect(read.earnings({ ...earnings, negativeMinor: -1234 }).lines).toContain('负余额：-¥12.34');
  const odd = { ...profile, status: 'new', legalNameMasked: ' ', rejectionReason: '见 https://a.example' };
  expect(read.kyc(odd)?.lines).toEqual(
    expect.arrayContaining(['认证：状态待确认', '姓名或名称：未提供', '认证资料需核对，请联系支持']),
  );
  expect(read.personal({ ...personal, failureReason: '账户已注销' }).lines).toContain('账户已注销');
  expect(read.personal({ ...personal, reviewNote: '', failureReason: '账户已注销' }).lines).toHaveLength(7);
  expect(read.receipt({ ...receipt, requestId: ID.toUpperCase() })?.requestId).toBe(ID);
});
