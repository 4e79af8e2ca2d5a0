/*
 * Feeds hand-made replies through the refund readers and checks which ones are accepted, how an
 * accepted one is rebuilt and which sentence refuses the rest. The fixtures build on one another
 * by spreading, so a change to `pending` reaches `rejected` and `executed` too. Each refused row
 * alters a consistent reply in one respect, so that the expected sentence points to one rule.
 * `toThrow` looks for a substring, which is why the tables hold only the start of longer messages.
 */
import { expect, test } from 'vitest';

import { testReader } from '../../core/testing/replies';
import {
  readCoursePurchaseHistory,
  readCourseRefundHistory,
  readCourseRefundRequestId,
  readCourseRefundRequests,
} from './refundHistory';
import type { CourseRefundPort } from './refundPort';
import { verifyCourseRefundResult } from './refundRequest';

/**
 * The four ids are valid UUIDs that differ in their last digit, so a mix-up of purchase, course
 * and request can't go unnoticed.
 */
const [id, other, purchaseId, courseId] = ['1', '2', '3', '4'].map(
  (digit) => `0b8f2c1e-7a53-4d0e-9c65-2f1d3a4b5c6${digit}`,
) as [string, string, string, string];
const at = '2026-05-01T08:00:00Z';
const subject = { courseDiamondPurchaseId: purchaseId, courseId };

const pending = {
  kind: 'course_diamond_refund_request',
  id,
  ...subject,
  status: 'pending',
  requestedDiamonds: 3,
  approvedDiamonds: null,
  reason: '买错了',
  decisionReason: null,
  createdAt: at,
  decidedAt: null,
  executedAt: null,
  refund: null,
};
const rejected = { ...pending, status: 'rejected', decisionReason: '已学完', decidedAt: at };
const refund = { kind: 'course_diamond_refund', id, ...subject, returnedDiamonds: 3, createdAt: at };
/**
 * Executed inherits the decision's reason and time from `rejected`, and its approved amount equals
 * what the refund returned.
 */
const executed = { ...rejected, status: 'executed', approvedDiamonds: 3, executedAt: at, refund };
const original = { purchaseId, courseId, requestedDiamonds: 3, reason: '买错了', result: null };
/**
 * Checks a reply against a journalled request that has no result yet.
 */
const verify = (reply: unknown) => verifyCourseRefundResult(reply, original);

const receipt = {
  kind: 'course_diamond_purchase',
  id: purchaseId,
  quoteId: other,
  courseId,
  status: 'partially_refunded',
  diamondAmount: 9,
  refundedDiamonds: 3,
  paidAt: at,
};
/**
 * Builds a consistent page by default; `more` overrides single counters to break it or to describe
 * a later page.
 */
const page = (items: unknown[], more = {}) => ({
  items,
  page: 1,
  pageSize: 10,
  total: items.length,
  pageCount: 1,
  ...more,
});
/**
 * Only the identity path gets its own answer. Whatever else a reader asks for receives the same
 * reply, so the paths themselves aren't tested here.
 */
const answering = (reply: unknown): CourseRefundPort => ({
  scope: { accountId: 'me', courseId, token: 't' },
  current: () => true,
  request: async (path) => (path === '/auth/me' ? { id: 'me' } : reply),
});
const purchases = (reply: unknown) => readCoursePurchaseHistory(answering(reply));
const history = (reply: unknown) => readCourseRefundHistory(answering(reply), purchaseId);
const refunds = (...items: unknown[]) => history({ purchase: receipt, refunds: page(items) });
const requests = (reply: unknown) => readCourseRefundRequests(answering(reply), purchaseId);

testReader('a refund request', verify, executed, pending);
testReader('purchases', purchases, page([receipt]));
testReader('the refunds of a purchase', history, { purchase: receipt, refunds: page([refund]) });
testReader('refund requests', requests, page([executed]), page([pending]));

// The input has its keys reversed and an unknown `userId` in front. Comparing the JSON text,
// unlike `toEqual`, also catches a changed key order, and a leaked extra field would fail too.
test.each([pending, rejected, executed])('a $status request is rebuilt in a fixed order', (request) => {
  const shuffled = Object.fromEntries([['userId', other], ...Object.entries(request).reverse()]);
  expect(JSON.stringify(verify(shuffled))).toBe(JSON.stringify(request));
});

const FOREIGN = '返回的退钻记录不属于原申请，请保留记录继续查询';
const UNCLEAR = '退钻申请状态暂时无法确认，请保留原申请';
const UNPROVED = '退钻执行结果暂未确认，请查询原申请';
// The amounts in the executed rows are 4 approved where 3 were requested, though the refund agrees
// with the 4, and then 2 approved where the refund returned 3.
test.each([
  [{ ...pending, reason: '买错了 ' }, FOREIGN],
  [{ ...pending, requestedDiamonds: 2 }, FOREIGN],
  [{ ...pending, courseDiamondPurchaseId: other }, FOREIGN],
  [{ ...pending, status: 'approved' }, FOREIGN],
  [{ ...pending, decidedAt: at }, UNCLEAR],
  [{ ...rejected, decisionReason: ' ' }, UNCLEAR],
  [{ ...rejected, approvedDiamonds: 1 }, UNCLEAR],
  [{ ...executed, approvedDiamonds: 4, refund: { ...refund, returnedDiamonds: 4 } }, UNPROVED],
  [{ ...executed, approvedDiamonds: 2 }, UNPROVED],
  [{ ...executed, refund: { ...refund, courseId: other } }, UNPROVED],
  [{ ...executed, refund: null }, '课程退钻记录暂时无法确认，请保留原申请'],
])('request %# is refused', (reply, sentence) => {
  expect(() => verify(reply)).toThrow(sentence);
});

/**
 * The prior goes through the verifier first, so the reader gets it in the form in which an earlier
 * read would have returned it.
 */
const reread = (reply: unknown, prior: unknown) =>
  readCourseRefundRequestId(answering(reply), purchaseId, id, verify(prior));

// In the rows on refund totals the receipt says that 3 diamonds were refunded. One refund of 4
// exceeds that by itself, an empty list can't explain it, and two refunds of 3 pass the count
// check (2 <= 3) but add up to 6. The id `../me` must be refused before it can become part of a
// path.
test.each<[string, () => Promise<unknown>]>([
  ['课程记录分页暂时无法确认', () => purchases(page([receipt], { total: 2 }))],
  ['课程记录分页暂时无法确认', () => purchases(page([receipt], { pageCount: 2 }))],
  ['课程记录出现重复', () => purchases(page([receipt, receipt]))],
  ['课程购买记录类型无法确认', () => purchases(page([{ ...receipt, kind: 'order' }]))],
  ['原课程购买与当前课程不一致', () => purchases(page([{ ...receipt, refundedDiamonds: 0 }]))],
  ['原课程购买与当前课程不一致', () => purchases(page([{ ...receipt, refundedDiamonds: 10 }]))],
  [
    '原课程购买与当前课程不一致',
    () => history({ purchase: { ...receipt, id: other }, refunds: page([refund]) }),
  ],
  ['退钻历史与原课程购买不一致', () => refunds({ ...refund, returnedDiamonds: 4 })],
  ['累计退钻记录暂时无法确认', () => refunds()],
  ['累计退钻记录暂时无法确认', () => refunds(refund, { ...refund, id: other })],
  [
    '申请记录筛选结果暂不一致',
    () => readCourseRefundRequests(answering(page([rejected])), purchaseId, 1, 'pending'),
  ],
  ['已确认的申请结果暂不一致', () => reread(pending, executed)],
  ['原退钻申请暂时无法确认', () => reread({ ...pending, id: other }, pending)],
  ['分页参数无效', () => readCoursePurchaseHistory(answering(page([])), 100_001)],
  ['原课程购买编号无法确认', () => readCourseRefundHistory(answering({}), '../me')],
  [
    '当前登录身份未能确认',
    () => readCoursePurchaseHistory({ ...answering({}), request: async () => ({ id: 'you' }) }),
  ],
])('history %# is refused: %s', (sentence, read) => expect(read()).rejects.toThrow(sentence));

test('another page than the one asked for is taken as what it is', async () => {
  // Page 1 was asked for and page 2 comes back. Its counters agree with each other: 11 purchases
  // at 10 a page leave one item on the second.
  const last = await purchases(page([receipt], { page: 2, total: 11, pageCount: 2 }));
  expect(last).toMatchObject({
    page: 2,
    items: [{ history: { accountId: 'me' }, receipt: { id: purchaseId } }],
  });
});
