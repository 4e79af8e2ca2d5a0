/*
 * Defines what counts as a readable review and turns a review plus the operator's input into the
 * body of a decision. Replies from the server, stored records and reviews handed back by the
 * caller go through the same reader, so their texts can be compared. `courseRefundDecisionBody`
 * holds the rules for amounts and versions, and the journal runs it again to check stored bodies.
 */
import { fault } from '../../../core/ensure';
import { isDigest, isUuidText } from '../../../core/ids';
import { isRecord } from '../../../core/json';
import { is } from '../../../core/shape';
import {
  diamondCount,
  MAX_DIAMONDS,
  MAX_REASON_LENGTH,
  verifyCourseRefundResult,
} from '../../../courses/refund/refundRequest';

export const recordError = fault('课程退钻记录无法确认，请保留原审核记录');

export const longText = is.filled(MAX_REASON_LENGTH);

const versioned = is.record({ request: isRecord, expectedVersion: isDigest });
/**
 * The requested id must come back, so a reply about another request is refused.
 */
const wishOf = (requestId: string) =>
  is.record({
    id: is.equal(requestId).where(isUuidText),
    courseDiamondPurchaseId: isUuidText,
    courseId: isUuidText,
    requestedDiamonds: diamondCount,
    reason: longText,
  });
/**
 * Zero remaining diamonds is valid: such a request can still be read and rejected.
 */
const conditions = is.record({
  revision: is.integer(1),
  authorizationVersion: is.integer(1),
  remainingDiamonds: is.integer(0, MAX_DIAMONDS),
});

/** A learner's request with the versions that a decision must name. Records compare it as text, in this order. */
export function readCourseRefundReview(reply: unknown, requestId: string) {
  const { request, expectedVersion } = versioned.require(reply, recordError);
  const { courseDiamondPurchaseId: purchaseId, ...wish } = wishOf(requestId).require(request, recordError);
  return {
    request: verifyCourseRefundResult(request, { ...wish, purchaseId, result: null }),
    expectedVersion,
    ...conditions.require(reply, recordError),
  };
}
export type CourseRefundReview = ReturnType<typeof readCourseRefundReview>;

const WISH = ['courseId', 'courseDiamondPurchaseId', 'requestedDiamonds', 'reason'] as const;
/**
 * Leaves out status, decision and versions, which change when a decision is carried out.
 */
export const isSameWish = (a: CourseRefundReview, b: CourseRefundReview) =>
  WISH.every((field) => a.request[field] === b.request[field]);

/**
 * Recognizes the same request across versions; the remaining amount and the versions may differ.
 */
export const sameApplication = (a: CourseRefundReview, b: CourseRefundReview) =>
  isSameWish(a, b) && a.request.id === b.request.id && a.request.createdAt === b.request.createdAt;

const decisionInput = is.record({
  decision: is.oneOf(['approve', 'reject']),
  approvedDiamonds: is.optional(diamondCount),
  reason: longText,
});
/**
 * An approval must name an amount and a rejection must not, so neither can be mistaken for the
 * other.
 */
export const readDecisionInput = (input: unknown) =>
  decisionInput
    .where(({ decision, approvedDiamonds }) => (decision === 'approve') === (approvedDiamonds !== undefined))
    .require(input, recordError);
export type CourseRefundDecisionInput = ReturnType<typeof readDecisionInput>;

export interface CourseRefundDecision extends CourseRefundDecisionInput {
  expectedVersion: string;
  expectedRevision: 1;
  authorizationVersion: number;
}

export function courseRefundDecisionBody(
  review: CourseRefundReview,
  input: CourseRefundDecisionInput,
): CourseRefundDecision {
  const { request, revision, expectedVersion, authorizationVersion, remainingDiamonds } = review;
  // A decision can be computed only from a pending request at revision 1, which is why the body
  // can state `expectedRevision: 1`.
  if (request.status !== 'pending' || revision !== 1) throw new Error('此申请已处理，请查询原审核结果');
  const { decision, approvedDiamonds, reason } = readDecisionInput(input);
  const versions = { expectedVersion, expectedRevision: 1, authorizationVersion } as const;
  // The order of these fields is part of the stored format, because records are compared as text.
  // Trimming again changes nothing, so rebuilding from a stored body gives the same reason.
  const body = { ...versions, reason: reason.trim(), decision };
  if (approvedDiamonds === undefined) return body;
  // The smaller figure is the limit: with 1000 requested and 299 remaining, 300 throws and 299
  // passes.
  if (approvedDiamonds > Math.min(request.requestedDiamonds, remainingDiamonds)) {
    throw new Error('批准数量超过当前申请或可退钻数，请重新核对');
  }
  return { ...body, approvedDiamonds };
}
