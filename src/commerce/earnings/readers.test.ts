import { expect, test } from 'vitest';

import { createSandbox } from '../../../sandbox/sandbox';
import { invoiceContextView } from '../../../sandbox/world/corporateWithdrawals';
import { earningsOf } from '../../../sandbox/world/earnings';
import { payeeOf, payeeView } from '../../../sandbox/world/payees';
import { legacyWithdrawalView, personalWithdrawalView } from '../../../sandbox/world/withdrawals';
import { testReader } from '../../core/testing/replies';
import { corporateDownload, corporateLease, readOriginalUpload } from './corporate/corporateGrants';
import { readCorporateHistoryPage } from './corporate/corporateHistory';
import {
  corporateDetail,
  corporateKyc,
  corporateReadDetail,
  corporateReadSummary,
} from './corporate/corporateWithdrawal';
import { readPersonalWithdrawal } from './personal/personalWithdrawal';
import {
  readAndroidEarningsSummary,
  readAndroidWithdrawalCapabilities,
  readAndroidWithdrawalRecord,
  readPayeeVerification,
} from './records/earningsRecords';

const { world } = createSandbox();
const { lin, chen } = world.accounts;
const summary = earningsOf(world, lin.id);
const legacy = legacyWithdrawalView(world.withdrawals.legacy[3]!);
const personal = personalWithdrawalView(world.withdrawals.personal[2]!);
const context = invoiceContextView(world.corporateWithdrawals[4]!);
const company = context.withdrawal;
const kyc = payeeView(payeeOf(world, chen.id)!);
const service = {
  enabled: true,
  currency: 'CNY',
  minimumMinor: 100,
  maximumMinor: 100,
  singleAdminReview: true,
};
const personalService = { ...service, payoutMethod: 'personal_wechat', nativeEnabled: false };
const link = { downloadUrl: 'https://files.example.com/a.pdf', expiresAt: '2030-01-01T00:00:00Z' };
const upload = { method: 'PUT', uploadUrl: link.downloadUrl, expiresAt: link.expiresAt, headers: {} };
const page = { items: [company], total: 11, page: 2, pageSize: 10, pageCount: 2 };
const granted = {
  documentId: 'a',
  byteSize: 9,
  uploadExpiresAt: link.expiresAt,
  linkedToInvoice: false,
  verified: false,
  uploadPresence: 'not_checked',
  withdrawalState: 'paid',
};

const readSummary = (reply: unknown) => readAndroidEarningsSummary(reply, lin.id);
const readLegacy = (reply: unknown) => readAndroidWithdrawalRecord(reply, lin.id);
const readPersonal = (reply: unknown) =>
  readPersonalWithdrawal(reply, lin.id, { amountMinor: 20_000, withdrawalId: personal.id });
const readService = (reply: unknown) => readAndroidWithdrawalCapabilities(reply, 'personal');
const lease = (changes: object) => ({ documentId: company.id, upload: { ...upload, ...changes } });
const readLease = (reply: unknown) => corporateLease(reply, 'zts_secret', Date.parse('2029-01-01T00:00:00Z'));

testReader('earnings', readSummary, summary, { ownerUserId: lin.id });
const { id, withdrawalNo, userId, status, createdAt } = legacy;
testReader('an older withdrawal', readLegacy, legacy, { id, withdrawalNo, userId, status, createdAt });
testReader('a personal withdrawal', readPersonal, personal, { ...personal, reviewNote: '好' });
testReader('the personal service', readService, personalService);
testReader('a verification', readPayeeVerification, kyc, null);
testReader('a verified company', (reply) => corporateKyc(reply, chen.id), kyc);
const bare = {
  ...company,
  paidAt: null,
  invoiceDocumentId: null,
  receiptDocumentId: null,
  reviewReason: '好',
};
testReader('an invoice context', (reply) => corporateDetail(reply), context, {
  ...context,
  withdrawal: bare,
  invoice: null,
});
testReader('a page of the history', (reply) => readCorporateHistoryPage(reply, 9), page, {
  ...page,
  items: [bare],
});
testReader('the grant of an upload', readLease, lease({ headers: { 'X-OSS-acl': 'private' } }), lease({}));
testReader('the grant of a document', (reply) => corporateDownload(reply, 'zts_secret', 0), link);
testReader('an original upload', (reply) => readOriginalUpload(reply, 'a', 9), granted);

test('an absurd amount is unknown and hides no other', () => {
  const read = readSummary({ ...summary, pendingMinor: -1, reserveMinor: 1.5, withdrawableMinor: '100' });
  expect(read).toMatchObject({
    pendingMinor: null,
    reserveMinor: null,
    withdrawableMinor: null,
    negativeMinor: 0,
  });
});

test.each<[string, () => unknown]>([
  ['收益账户发生变化，请重新进入', () => readSummary({ ...summary, ownerUserId: chen.id })],
  ['提现记录归属不匹配，请重新进入', () => readPersonal({ ...personal, userId: chen.id, revision: 0 })],
  ['提现记录信息暂不完整，请重新加载', () => readPersonal({ ...personal, revision: 0 })],
  ['原申请回包不匹配，保留原申请等待核对', () => readPersonal({ ...personal, id: company.id })],
  ['收益记录日期暂不完整，请重新加载', () => readLegacy({ ...legacy, createdAt: '2026-01-01 10:00' })],
  ['收益记录信息暂不完整，请重新加载', () => readLegacy({ ...legacy, paidAt: '' })],
  [
    '企业提现税务信息待确认，请重新加载',
    () => readAndroidWithdrawalRecord({ ...company, personalTaxMinor: 100 }, lin.id, 'company'),
  ],
  ['提现服务信息暂不完整，请重新加载', () => readService({ ...personalService, maximumMinor: 99 })],
  ['企业原单状态或归属待确认', () => corporateReadSummary(company, personal.id)],
  ['企业提现信息不完整，请重新读取', () => corporateReadSummary({ ...company, paidAt: undefined })],
  [
    '企业开票身份待确认',
    () =>
      corporateReadDetail({
        ...context,
        identity: { ...context.identity, platformTaxIdentity: 'A'.repeat(18) },
      }),
  ],
  [
    '发票号码、税号或金额与本单不一致',
    () => corporateReadDetail({ ...context, invoice: { ...context.invoice, code: '12345678901' } }),
  ],
  ['企业历史分页信息不完整，请重新加载', () => readCorporateHistoryPage(page, 1)],
  [
    '企业历史记录重复，请重新加载',
    () => readCorporateHistoryPage({ ...page, total: 12, items: [company, company] }, 2),
  ],
  ['上传授权头不安全', () => readLease(lease({ headers: { authorization: 'x' } }))],
  ['上传授权头不安全', () => readLease(lease({ headers: { 'x-oss-a': 'x\r\ny: z' } }))],
  ['原上传授权已失效，请保留原任务', () => readLease(lease({ expiresAt: '2029-01-01T00:00:00Z' }))],
  [
    '下载地址暂时不可用，请重新打开本节',
    () => readLease(lease({ uploadUrl: `${link.downloadUrl}?zts_secret` })),
  ],
])('a reply is refused with %s', (sentence, read) => expect(read).toThrow(sentence));
