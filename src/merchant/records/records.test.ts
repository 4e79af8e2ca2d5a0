import { expect, test } from 'vitest';

import { createSandbox } from '../../../sandbox/sandbox';
import {
  adjustmentView,
  dashboardOf,
  feesOf,
  merchantInvoiceView,
} from '../../../sandbox/world/merchantBooks';
import { refundView } from '../../../sandbox/world/refunds';
import { testReader } from '../../core/testing/replies';
import { untouchedInvoice } from '../testing/connectFinance';
import { merchantFee } from './merchantFee';
import { merchantFinanceDashboard } from './merchantFinanceDashboard';
import { merchantInvoice, merchantInvoiceAdjustment, merchantNormalInvoice } from './merchantInvoice';
import { merchantPage } from './merchantPage';
import { merchantRefund, merchantRefundDecision } from './merchantRefund';

const { world } = createSandbox();
const { id } = world.communities.reading;
const whole = dashboardOf(world, id);
const order = whole.orders[0]!;
const books = { ...whole, orders: [order], settlements: whole.settlements.slice(-1) };
const invoice = merchantInvoiceView(untouchedInvoice(world));
const seller = invoice.merchantProfileId;
const adjustment = {
  ...adjustmentView(world.invoices.adjustments[0]!),
  invoiceId: invoice.id,
  amountMinor: 1,
};
const fee = feesOf(world, id)[0]!;
const yuan = { currency: 'CNY', minorUnitScale: 100 };
const waiting = world.refunds.all.find(({ status }) => status === 'owner_review')!;
const refund = { ...refundView(waiting), requestedMinor: 2000, ...yuan };

const readBooks = (reply: unknown) => merchantFinanceDashboard(reply, id);
const readInvoice = (reply: unknown) => merchantNormalInvoice(reply, seller);
const readAdjustment = (reply: unknown) =>
  merchantInvoiceAdjustment(reply, [merchantInvoice(invoice, seller)]);
const readPage = (reply: unknown) => merchantPage(reply, 1, 10);

testReader('finances', readBooks, books, { ...whole, merchant: null });
testReader('a refund', merchantRefund, refund, { ...refund, approvedMinor: 1 });
testReader('an invoice', readInvoice, invoice, { ...invoice, issuanceMethod: 'manual' });
testReader('an adjustment', readAdjustment, adjustment, { ...adjustment, issuedAt: null });
testReader('a fee', merchantFee, fee);
testReader('a page', readPage, { items: [], total: 0, page: 1, pageSize: 10 });

const DATA = '经营数据暂时无法核对，请重新查询；不会按零金额处理';

test.each<[string, () => unknown, string?]>([
  ['another community', () => readBooks({ ...books, communityId: seller })],
  ['an order twice', () => readBooks({ ...books, orders: [order, order] })],
  ['fewer orders than lines', () => readBooks({ ...books, orderCount: 0 })],
  ['more refunded than paid', () => readBooks({ ...books, orders: [{ ...order, refundedMinor: 1e9 }] })],
  ['a hidden character', () => readBooks({ ...books, merchant: { legalName: '书\u202e店' } })],
  ['half a unit', () => readBooks({ ...books, minorUnitScale: undefined }), '对账金额单位与当前合同不一致'],
  ['an odd id', () => merchantRefund({ ...refund, id: '../1' }), '内容标识无效，请重新进入'],
  ['more refunded than approved', () => merchantRefund({ ...refund, approvedMinor: 1, refundedMinor: 2 })],
  ['a net amount that is off', () => readInvoice({ ...invoice, redAdjustedMinor: 1 })],
  ['another seller', () => readInvoice({ ...invoice, merchantProfileId: id })],
  ['the platform’s own invoice', () => readInvoice({ ...invoice, issuerType: 'platform' })],
  [
    'an adjustment above its invoice',
    () => readAdjustment({ ...adjustment, amountMinor: invoice.amountMinor + 1 }),
  ],
  ['an adjustment of no invoice', () => readAdjustment({ ...adjustment, invoiceId: id })],
  ['a fee that doesn’t add up', () => merchantFee({ ...fee, reversedFeeMinor: 1 }), '服务费金额暂时无法核对'],
  ['another page', () => readPage({ items: [], total: 0, page: 2, pageSize: 10 })],
  ['a total below the items', () => readPage({ items: [1], total: 0, page: 1, pageSize: 10 })],
])('%s is refused', (_, read, sentence = DATA) => {
  expect(read).toThrow(sentence);
});

test.each([
  [{}, true],
  [{ providerOperationId: 'op' }, false],
  [{ providerInvoiceId: '1' }, false],
  [{ issuanceMethod: 'wechat_service_provider' }, false],
  [{ lifecycleStatus: 'FAILED_RETRYABLE' }, false],
  [{ status: 'issued' }, false],
])('an invoice with %j may be issued by hand: %s', (changes, isEligible) => {
  expect(readInvoice({ ...invoice, ...changes }).manualEligible).toBe(isEligible);
});

const approve = (mode: 'full' | 'amount' | 'percent', value: string, reply: object = refund) =>
  merchantRefundDecision({ decision: 'approve', mode, value, reason: ' 同意 ' }, merchantRefund(reply));

test.each([
  ['full', 'x', { approvedMinor: 2000 }],
  ['amount', ' 12.5 ', { approvedMinor: 1250 }],
  ['percent', '0.01', { approvedBps: 1 }],
  ['percent', '100', { approvedBps: 10_000 }],
] as const)('approving %s "%s"', (mode, value, amount) => {
  expect(approve(mode, value)).toEqual({ decision: 'approve', reason: '同意', ...amount });
});

test.each([
  ['amount', '12.345', refund, '不接受四舍五入'],
  ['amount', '012', refund, '不接受四舍五入'],
  ['amount', '20.01', refund, '不得超过原申请'],
  ['amount', '0.00', refund, '不得超过原申请'],
  ['percent', '100.01', refund, '不得超过原申请'],
  ['full', '', refundView(waiting), '人民币审核契约尚未确认'],
  ['full', '', { ...refund, status: 'platform_review' }, '退款已不在社群审核阶段'],
] as const)('approving %s "%s" is refused (%#)', (mode, value, reply, sentence) => {
  expect(() => approve(mode, value, reply)).toThrow(sentence);
});
