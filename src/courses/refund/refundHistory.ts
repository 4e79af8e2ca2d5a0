/*
 * Reads a member's purchases, executed refunds and refund requests from the server, and refuses
 * replies that don't fit together. Each read verifies the identity first, then asks, then checks
 * every item against the port's course and the purchase asked for. Nothing is stored here. A
 * caller who already knows a request passes it as `prior`, and the new reply may not contradict
 * it.
 */
import { ensure } from '../../core/ensure';
import { isUuidText } from '../../core/ids';
import type { JsonRecord } from '../../core/json';
import { is } from '../../core/shape';
import { type HistoryPage, historyRecord, pageQuery, readHistoryPage } from './historyPage';
import {
  ask,
  coursePurchasePath,
  courseRefundPath,
  type CourseRefundPort,
  ownerOf,
  verifyCourseRefundIdentity,
} from './refundPort';
import { type CourseRefundPurchase, receiptOf } from './refundPurchase';
import {
  contradicts,
  type CourseDiamondRefund,
  type CourseRefundRequest,
  type CourseRefundStatus,
  diamondCount,
  diamondRefundOf,
  refundReason,
  verifyCourseRefundResult,
} from './refundRequest';

export interface CourseRefundHistory {
  purchase: CourseRefundPurchase;
  refunds: HistoryPage<CourseDiamondRefund>;
}

/**
 * The identity check has to finish first; if it throws, the path is never requested.
 */
async function askAsOwner(port: CourseRefundPort, path: string): Promise<unknown> {
  await verifyCourseRefundIdentity(port);
  return ask(port, path);
}

/**
 * Runs before the id is built into a path, so text such as `../me` can't reach another endpoint.
 */
function requirePurchaseId(purchaseId: string): void {
  ensure(isUuidText(purchaseId), '原课程购买编号无法确认');
}

function readPurchase(
  { scope }: CourseRefundPort,
  value: unknown,
  expectedId?: string,
): CourseRefundPurchase {
  // Without an expected id the receipt is compared with its own id, which holds for any; only the
  // receipt's own checks then count.
  const receipt = receiptOf(scope.courseId)
    .where(({ id }) => id === (expectedId ?? id))
    .require(historyRecord(value), () => new Error('原课程购买与当前课程不一致，请重新查询'));
  // The owner is recorded with the receipt, because the journal later compares it with its own
  // owner before it accepts a request for this purchase.
  return { history: ownerOf(scope), receipt };
}

/** The member's diamond purchases of the port's course. */
export async function readCoursePurchaseHistory(
  port: CourseRefundPort,
  page = 1,
): Promise<HistoryPage<CourseRefundPurchase>> {
  const query = `${pageQuery(page)}&courseId=${encodeURIComponent(port.scope.courseId)}`;
  // The kind is checked apart from the receipt, so that a foreign record gets its own message.
  const readItem = (item: JsonRecord) => {
    ensure(item.kind === 'course_diamond_purchase', '课程购买记录类型无法确认');
    return readPurchase(port, item);
  };
  const reply = await askAsOwner(port, `/me/course-diamond-purchases/page?${query}`);
  return readHistoryPage(reply, readItem, ({ receipt }) => receipt.id);
}

/** A purchase as it stands now, with the refunds that were executed for it. */
export async function readCourseRefundHistory(
  port: CourseRefundPort,
  purchaseId: string,
  page = 1,
): Promise<CourseRefundHistory> {
  requirePurchaseId(purchaseId);
  const path = `${coursePurchasePath(purchaseId)}/refunds/page?${pageQuery(page)}`;
  const reply = historyRecord(await askAsOwner(port, path));
  // The purchase comes before the refunds because its `refundedDiamonds` is the upper limit for
  // them.
  const purchase = readPurchase(port, reply.purchase, purchaseId);
  const { refundedDiamonds } = purchase.receipt;

  const readItem = (item: JsonRecord) =>
    diamondRefundOf(purchaseId, port.scope.courseId)
      .where(({ returnedDiamonds }) => returnedDiamonds <= refundedDiamonds)
      .require(item, () => new Error('退钻历史与原课程购买不一致'));
  const refunds = readHistoryPage(reply.refunds, readItem, ({ id }) => id);

  // Every refund returns at least one diamond.
  const isCounted = refunds.total <= refundedDiamonds && (refundedDiamonds === 0 || refunds.total > 0);
  // Only this page's refunds are added up, so the sum may be less than the purchase's total but
  // never more. With 12 refunds at 10 a page, the first page leaves two uncounted.
  const returned = refunds.items.reduce((sum, { returnedDiamonds }) => sum + returnedDiamonds, 0);
  if (!isCounted || returned > refundedDiamonds) throw new Error('累计退钻记录暂时无法确认');
  return { purchase, refunds };
}

/**
 * Reads just enough of a listed request to serve as the expectation for the full check.
 */
const listedRequest = is.record({ id: isUuidText, requestedDiamonds: diamondCount, reason: refundReason });

interface ExpectedRequest {
  purchaseId: string;
  courseId: string;
  requestId?: string;
  /**
   * What was shown of the request earlier; its amount, reason and result then bind the new reply.
   */
  prior?: CourseRefundRequest | null;
}

/** No journal knows this request, so it's held against itself, or against what was shown of it before. */
function readRequest(record: JsonRecord, expected: ExpectedRequest): CourseRefundRequest {
  const { purchaseId, courseId, requestId, prior = null } = expected;
  // With no `requestId` the record's own id satisfies the check, as in a list, where any id may
  // turn up.
  const listed = listedRequest
    .where(({ id }) => id === (requestId ?? id))
    .require(record, () => new Error('原退钻申请暂时无法确认'));
  // With a prior, the reply must repeat the amount and reason known before. Without one they come
  // from the record itself, so the verifier can't fault them and checks the rest.
  const { requestedDiamonds, reason } = prior ?? listed;
  const request = verifyCourseRefundResult(record, {
    purchaseId,
    courseId,
    requestedDiamonds,
    reason,
    result: prior,
  });
  // A request that was seen as executed, for example, can't go back to pending.
  ensure(!contradicts(prior, request), '已确认的申请结果暂不一致，请稍后查询');
  return request;
}

export async function readCourseRefundRequests(
  port: CourseRefundPort,
  purchaseId: string,
  page = 1,
  status?: CourseRefundStatus,
): Promise<HistoryPage<CourseRefundRequest>> {
  requirePurchaseId(purchaseId);
  const query = pageQuery(page) + (status ? `&status=${status}` : '');
  const reply = await askAsOwner(port, `${courseRefundPath(purchaseId)}/page?${query}`);
  const readItem = (item: JsonRecord) => readRequest(item, { purchaseId, courseId: port.scope.courseId });
  const requests = readHistoryPage(reply, readItem, ({ id }) => id);
  // One item of another status refuses the whole page. Callers rely on the filter: the form stays
  // closed because of what the pending list holds.
  if (status && requests.items.some((request) => request.status !== status)) {
    throw new Error('申请记录筛选结果暂不一致');
  }
  return requests;
}

export async function readCourseRefundRequestId(
  port: CourseRefundPort,
  purchaseId: string,
  requestId: string,
  prior?: CourseRefundRequest,
): Promise<CourseRefundRequest> {
  // Both ids go into the path, so both are checked before anything is asked.
  ensure(isUuidText(purchaseId) && isUuidText(requestId), '原退钻申请编号无法确认');
  const reply = await askAsOwner(port, `${courseRefundPath(purchaseId)}/${encodeURIComponent(requestId)}`);
  return readRequest(historyRecord(reply), { purchaseId, courseId: port.scope.courseId, requestId, prior });
}
