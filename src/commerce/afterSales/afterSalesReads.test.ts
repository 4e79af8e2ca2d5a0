/*
 * Checks the after-sales reads from the single reply up to the list the screen shows. Builders
 * make valid refunds, invoices and pages, and each case changes a detail to see it accepted,
 * relabelled or refused. The later tests put a fake request function under the real client, and
 * the last one drives the history controller on top of that client.
 */
import { expect, test } from 'vitest';

import { testReader } from '../../core/testing/replies';
import { createAfterSalesHistory } from './createAfterSalesHistory';
import { createAndroidAfterSalesReadClient } from './createAndroidAfterSalesReadClient';
import { readAndroidInvoicePage, readInvoiceLists } from './invoiceRecords';
import { readRefundPage } from './refundRecords';

const FAULT = '售后记录暂时无法核对，请刷新后重试';
/**
 * Padding to twelve digits makes the ids sort as text in the same order as their numbers, which
 * the ordering cases rely on.
 */
const id = (n: number) => `11111111-1111-4111-8111-${String(n).padStart(12, '0')}`;
const ME = id(0);
const time = '2026-01-01T00:00:00.000Z';
const refund = (n: number, changes = {}) => ({
  id: id(n),
  refundNo: 'RF1',
  orderId: id(99),
  applicantUserId: ME,
  requestedMinor: 500,
  approvedMinor: 500,
  refundedMinor: 0,
  status: 'processing',
  reason: '买重了',
  createdAt: time,
  ...changes,
});
/**
 * The amounts agree with each other, 900 - 100 = 800, and the 100 is also the amount of the
 * adjustment below, which names invoice 1.
 */
const invoice = (n: number, changes = {}) => ({
  id: id(n),
  applicantUserId: ME,
  invoiceType: 'consumer_sale',
  status: 'issued',
  lifecycleStatus: 'DELIVERED',
  amountMinor: 900,
  redAdjustedMinor: 100,
  netAmountMinor: 800,
  invoiceRequestNo: 'FP1',
  orderId: id(99),
  itemName: '课程',
  requestedAt: time,
  issuerName: '平台',
  ...changes,
});
const adjustment = { id: id(50), invoiceId: id(1), status: 'issued', amountMinor: 100 };
/**
 * Describes a complete single page; cases that need a wrong total or page number override it
 * afterwards.
 */
const pageOf = (...items: object[]) => ({ items, total: items.length, page: 1, pageSize: 10, pageCount: 1 });
const refunds = (reply: unknown) => readRefundPage(reply, ME, 1, 10);
const invoices = (reply: unknown) => readAndroidInvoicePage(reply, ME, 1, 10);

testReader('a page of refunds', refunds, pageOf(refund(1)), pageOf(refund(1, { approvedMinor: null })));
testReader('a page of invoices', invoices, pageOf(invoice(1)), pageOf(invoice(1, { orderId: null })));
testReader(
  'adjustments',
  (adjustments) => readInvoiceLists({ invoices: [invoice(1)], adjustments }, ME, true),
  [adjustment],
);

// Each row breaks one rule of an otherwise valid page. All invoices share one request time, so
// their order rests on the id alone, and the larger must come first.
test.each([
  ['a refund of another member', refunds, pageOf(refund(1, { applicantUserId: id(7) }))],
  ['more refunded than asked for', refunds, pageOf(refund(1, { refundedMinor: 501 }))],
  ['a number that turns the reading direction', refunds, pageOf(refund(1, { refundNo: 'RF\u202e1' }))],
  ['a refund twice', refunds, pageOf(refund(1), refund(1))],
  ['another page', refunds, { ...pageOf(refund(1)), page: 2 }],
  ['the smaller id first', invoices, pageOf(invoice(1), invoice(2))],
  ['an invoice too few', invoices, { ...pageOf(invoice(1)), total: 2 }],
])('a page with %s is refused', (_, read, reply) => {
  expect(() => read(reply)).toThrow(FAULT);
});

test.each([
  ['DELIVERED', '已开具'],
  ['RESULT_UNKNOWN', '开票结果待确认'],
  ['FAILED_FINAL', '开票暂未完成'],
  ['ARCHIVED', '状态待确认'],
])('an issued invoice in the stage %s reads %s', (lifecycleStatus, label) => {
  expect(invoices(pageOf(invoice(1, { lifecycleStatus }))).items[0]?.statusLabel).toBe(label);
});

// The fee record has just three fields, enough to be recognised and left out. Its id still counts
// as known, so the adjustment for invoice 1 passes; with only invoice 2 in the list the same
// adjustment is refused.
test('an adjustment may name an invoice that is left out, but no unknown one', () => {
  const fee = { id: id(1), applicantUserId: ME, invoiceType: 'platform_service_fee' };
  const read = (...list: object[]) =>
    readInvoiceLists({ invoices: list, adjustments: [adjustment] }, ME, true);
  expect(read(fee)).toEqual([]);
  expect(read(invoice(1))[0]?.adjustments).toMatchObject([{ statusLabel: '发票冲减已记录' }]);
  expect(() => read(invoice(2))).toThrow(FAULT);
});

/**
 * The session always counts as current here, so no case covers a reply that arrives after a change
 * of account.
 */
const clientOf = (answer: (path: string) => unknown) =>
  createAndroidAfterSalesReadClient({
    accountId: ME,
    token: 'token',
    sessionId: 'one',
    invoicePaginationEnabled: true,
    isCurrent: () => true,
    request: async (path) => answer(path),
  });
const refusal = (status: number) => Object.assign(new Error('refused'), { status });

test('a server without pages of invoices is asked for them once, and its list is cut here', async () => {
  const paths: string[] = [];
  // The 405 makes the client fall back to the full list, given out of order as 1, 3, 2. Sorted and
  // cut by two, page 1 holds 3 and 2.
  const client = clientOf((path) => {
    paths.push(path);
    if (path.includes('/page')) throw refusal(405);
    return path.endsWith('adjustments') ? [] : [invoice(1), invoice(3), invoice(2)];
  });
  expect((await client.invoicePage(1, 2)).items.map((item) => item.id)).toEqual([id(3), id(2)]);
  // Three invoices at two a page make two pages, so a request for page 7 is answered with page 2.
  expect(await client.invoicePage(7, 2)).toMatchObject({
    page: 2,
    pageCount: 2,
    items: [{ id: id(1), sourcePage: 2 }],
  });
  expect(paths.filter((path) => path.includes('/page'))).toHaveLength(1);
});

test('the list keeps its records when a later page no longer fits, and drops them at a 403', async () => {
  const firstTen = Array.from({ length: 10 }, (_, n) => refund(n + 1));
  // The second reply claims a total of 9 while ten records are already held, which is the misfit.
  // The third fits again and brings the eleventh.
  const replies = [
    { items: firstTen, total: 12 },
    { items: [], total: 9 },
    { items: [refund(11)], total: 12 },
  ];
  // The rejection is created only once the queue is empty, so the fourth read is the one that
  // meets the 403.
  const history = createAfterSalesHistory(
    clientOf(() => replies.shift() ?? Promise.reject(refusal(403))),
    'refunds',
  );
  // The action must raise `busy` before it returns, or the poll could pass on the old snapshot.
  // Actions are passed without their object, so they can't rely on `this`.
  const after = async (action: () => void) => {
    action();
    await expect.poll(() => history.getSnapshot().busy, { interval: 1 }).toBe(false);
    const { items, error } = history.getSnapshot();
    return [items.length, error];
  };
  expect(await after(history.refresh)).toEqual([10, '']);
  expect(await after(history.loadMore)).toEqual([10, '记录暂时无法核对，请重新加载；不会提交新的申请。']);
  expect(await after(history.loadMore)).toEqual([11, '']);
  expect(await after(history.loadMore)).toEqual([0, '未获得授权，请联系管理员或社群主']);
});
