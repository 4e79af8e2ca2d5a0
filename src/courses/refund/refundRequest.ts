import { isDateTime } from '../../core/dateTime';
import { ensure } from '../../core/ensure';
import { isUuidText } from '../../core/ids';
import { isSameJson } from '../../core/journal/fingerprints';
import { isRecord, type JsonRecord } from '../../core/json';
import { type Checked, is } from '../../core/shape';
import { isFilledText } from '../../core/text';

export const MAX_DIAMONDS = 100_000_000;
export const MAX_REASON_LENGTH = 2000;

export const diamondCount = is.integer(1, MAX_DIAMONDS);
export const refundReason = is.text(1, MAX_REASON_LENGTH).where((text) => text === text.trim());

export const refundStatusLabels = { pending: '待处理', rejected: '未获批准', executed: '已执行' };
export type CourseRefundStatus = keyof typeof refundStatusLabels;

/** Diamonds that went back to the member. */
export const diamondRefundOf = (purchaseId: string, courseId: string) =>
  is.record({
    kind: is.equal('course_diamond_refund'),
    id: isUuidText,
    courseDiamondPurchaseId: is.equal(purchaseId),
    courseId: is.equal(courseId),
    returnedDiamonds: diamondCount,
    createdAt: isDateTime,
  });
export type CourseDiamondRefund = Checked<typeof diamondRefundOf>;

export interface CourseRefundRequest {
  kind: 'course_diamond_refund_request';
  id: string;
  courseDiamondPurchaseId: string;
  courseId: string;
  status: CourseRefundStatus;
  requestedDiamonds: number;
  approvedDiamonds: number | null;
  reason: string;
  decisionReason: string | null;
  createdAt: string;
  decidedAt: string | null;
  executedAt: string | null;
  /** Only an executed request has one. */
  refund: CourseDiamondRefund | null;
}

/** What the member asked for. */
export interface CourseRefundOriginal {
  purchaseId: string;
  courseId: string;
  requestedDiamonds: number;
  reason: string;
  /** What the server has said of it before. */
  result: CourseRefundRequest | null;
}

export const isSettled = (result: CourseRefundRequest | null): boolean =>
  result !== null && result.status !== 'pending';

/** A request that was rejected or executed never changes again. */
export const contradicts = (earlier: CourseRefundRequest | null, later: CourseRefundRequest): boolean =>
  isSettled(earlier) && !isSameJson(earlier, later);

export function refundRecord(value: unknown): JsonRecord {
  ensure(isRecord(value), '课程退钻记录暂时无法确认，请保留原申请');
  return value;
}

const identityOf = (original: CourseRefundOriginal) =>
  is
    .record({
      kind: is.equal('course_diamond_refund_request'),
      id: isUuidText,
      courseDiamondPurchaseId: is.equal(original.purchaseId),
      courseId: is.equal(original.courseId),
      status: is.keyOf(refundStatusLabels),
      requestedDiamonds: is.equal(original.requestedDiamonds),
      reason: is.equal(original.reason),
      createdAt: isDateTime,
    })
    .where(({ id }) => !original.result || id === original.result.id);

const none = is.equal(null);
const undecided = { decisionReason: none, decidedAt: none };
const decided = { decisionReason: isFilledText, decidedAt: isDateTime };
const unpaid = { approvedDiamonds: none, executedAt: none, refund: none };

function readOutcome(record: JsonRecord, status: CourseRefundStatus, original: CourseRefundOriginal) {
  const unclear = () => new Error('退钻申请状态暂时无法确认，请保留原申请');
  if (status === 'pending') return is.record({ ...undecided, ...unpaid }).require(record, unclear);
  if (status === 'rejected') return is.record({ ...decided, ...unpaid }).require(record, unclear);
  refundRecord(record.refund);
  return is
    .record({
      ...decided,
      approvedDiamonds: diamondCount.where((count) => count <= original.requestedDiamonds),
      executedAt: isDateTime,
      refund: diamondRefundOf(original.purchaseId, original.courseId),
    })
    .where(({ refund, approvedDiamonds }) => refund.returnedDiamonds === approvedDiamonds)
    .require(record, () => new Error('退钻执行结果暂未确认，请查询原申请'));
}

/** The server's record of a refund request, if it is about the original and agrees with itself. */
export function verifyCourseRefundResult(
  value: unknown,
  original: CourseRefundOriginal,
): CourseRefundRequest {
  const record = refundRecord(value);
  const foreign = () => new Error('返回的退钻记录不属于原申请，请保留记录继续查询');
  const { reason, createdAt, ...head } = identityOf(original).require(record, foreign);
  const outcome = readOutcome(record, head.status, original);
  const { approvedDiamonds, decisionReason, decidedAt, executedAt, refund } = outcome;
  // Journals store the fields in this order.
  return { ...head, approvedDiamonds, reason, decisionReason, createdAt, decidedAt, executedAt, refund };
}
