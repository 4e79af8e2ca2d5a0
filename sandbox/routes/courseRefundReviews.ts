/*
 * Lets a community's finance staff list requests for diamonds back, examine one and decide it
 * once. reviewOf describes the current state with a version that the client must return with its
 * decision, so a decision based on outdated figures is refused. The decider and the key are kept
 * in world.courseRefundDecisions, and decideCourseRefund carries the decision out. With the same
 * key, the same operator can repeat the request or look up its result.
 */
import { textDigest } from '../../src/core/journal/fingerprints';
import { isSafeInteger } from '../../src/core/json';
import { clampedPageOf, found, textOf } from '../answers';
import { refuse, routes } from '../route';
import { addToWorld, type World } from '../world';
import type { Account } from '../world/accounts';
import {
  type CourseRefundRequest,
  courseRefundRequestView,
  decideCourseRefund,
} from '../world/courseRefunds';
import { managedCommunity } from './communities';

declare module '../world' {
  interface World {
    /** Which operator decided a request for diamonds, and under which key. */
    courseRefundDecisions: Map<CourseRefundRequest, { actorId: string; key: string }>;
  }
}

// The declaration above gives only the type; this supplies the value. The map is keyed by the
// request object itself, so lookups must use the object held in world.courseRefunds.all and not a
// copy.
addToWorld('courseRefundDecisions', () => new Map());

const AUTHORIZATION_VERSION = 1;

const courseOf = (world: World, { purchase }: CourseRefundRequest) => world.courses.byId(purchase.courseId)!;

/**
 * A request is placed in a community through the course that was bought. The permission is checked
 * before the list is read.
 */
function requestsIn(world: World, account: Account, communityId: string) {
  managedCommunity(world, communityId, account, 'finance.manage');
  return world.courseRefunds.all.filter((request) => courseOf(world, request).communityId === communityId);
}

/**
 * Searches only this community's requests, so an id that belongs to another community is reported
 * as not found.
 */
function requestOf(world: World, account: Account, params: { id: string; requestId: string }) {
  const request = requestsIn(world, account, params.id).find(({ id }) => id === params.requestId);
  return found(request, 'COURSE_REFUND_REQUEST_NOT_FOUND', '退钻申请不存在');
}

/**
 * The digest covers the id, revision and remaining diamonds, so it changes with a decision and
 * also when the purchase is refunded by other means. Of 100 diamonds paid with 30 returned, 70
 * remain.
 */
function reviewOf(request: CourseRefundRequest) {
  const remainingDiamonds = request.purchase.diamondAmount - request.purchase.refundedDiamonds;
  const revision = request.decision ? 2 : 1;
  return {
    request: courseRefundRequestView(request),
    expectedVersion: textDigest(`${request.id} ${revision} ${remainingDiamonds}`),
    revision,
    authorizationVersion: AUTHORIZATION_VERSION,
    remainingDiamonds,
  };
}

/**
 * False for an undecided request, and also for another operator who sends the same key.
 */
function isDecidedUnder(world: World, request: CourseRefundRequest, account: Account, key: string) {
  const decision = world.courseRefundDecisions.get(request);
  return decision?.actorId === account.id && decision.key === key;
}

/** A community's operators decide who gets diamonds of a course back. */
export const courseRefundReviewRoutes = routes({
  'GET /communities/{id}/course-diamond-refund-requests/page': (request, world) => {
    // Filtering happens on the view, which carries the status. Without a status in the query, only
    // pending requests are listed.
    const { status = 'pending' } = request.query;
    const items = requestsIn(world, request.account, request.params.id)
      .map((one) => ({ ...courseRefundRequestView(one), courseTitle: courseOf(world, one).title }))
      .filter((one) => one.status === status);
    return {
      kind: 'course_diamond_refund_queue',
      communityId: request.params.id,
      medium: 'diamond',
      status,
      ...clampedPageOf(request, items),
    };
  },

  'GET /communities/{id}/course-diamond-refund-requests/{requestId}/review': ({ account, params }, world) =>
    reviewOf(requestOf(world, account, params)),

  'GET /communities/{id}/course-diamond-refund-requests/{requestId}/decisions/{key}': (
    { account, params },
    world,
  ) => {
    const request = requestOf(world, account, params);
    return isDecidedUnder(world, request, account, params.key)
      ? { state: 'found', result: reviewOf(request) }
      : { state: 'not_found', result: null };
  },

  'POST /communities/{id}/course-diamond-refund-requests/{requestId}/decisions/{key}': (
    { account, params, body },
    world,
  ) => {
    const request = requestOf(world, account, params);
    const review = reviewOf(request);
    // Must precede the version check: a repeat still carries revision 1, while the decided request
    // is at 2 and would be refused as a conflict.
    if (isDecidedUnder(world, request, account, params.key)) return review;
    const isCurrent =
      body.expectedVersion === review.expectedVersion &&
      body.expectedRevision === review.revision &&
      body.authorizationVersion === review.authorizationVersion;
    // The second condition matters when a client has fetched the review after the decision: its
    // version is then current, but the request can't be decided again.
    if (!isCurrent || request.decision) throw refuse(409, 'VERSION_CONFLICT', '申请已变化，请重新核对');

    const reason = textOf(body.reason);
    // With 50 diamonds requested and 30 remaining, at most 30 can be approved. When none remain,
    // only a rejection is possible.
    const most = Math.min(request.requestedDiamonds, review.remainingDiamonds);
    const diamonds = isSafeInteger(body.approvedDiamonds, 1, most) ? body.approvedDiamonds : null;
    // The decision must agree with the amount. An approval without a valid amount is refused, and
    // so is a rejection that comes with one.
    if (!reason || body.decision !== (diamonds === null ? 'reject' : 'approve')) {
      throw refuse(400, 'VALIDATION_ERROR', '请填写退回的钻数和审核原因');
    }
    world.courseRefundDecisions.set(request, { actorId: account.id, key: params.key });
    decideCourseRefund(world, request, reason, diamonds);
    // Built anew, since the review from above describes the request before the decision.
    return reviewOf(request);
  },
});
