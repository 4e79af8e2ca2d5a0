/*
 * Keeps the requests to get diamonds back for a course, and decides them. A new request goes to
 * the front of the list and queues a review in `world.later`, while `decideCourseRefund` may also
 * be called before that review comes up. A decision writes to the request, to its purchase, to the
 * buyer's diamonds and, after a full refund, to the entitlement. Requests hold the purchase object
 * itself, so these changes show wherever that purchase is used.
 */
import { randomUUID } from 'node:crypto';

import { createEvent } from '../events';
import { idOf } from '../ids';
import { addToWorld, type World } from '../world';
import type { CourseDiamondPurchase } from './coursePurchases';
import { DAY_MS, timeText } from './time';

/** A buyer's wish to have diamonds of a course back. */
export interface CourseRefundRequest {
  id: string;
  /**
   * The very object from `coursePurchases`, not a copy: a refund raises its `refundedDiamonds`
   * through this reference.
   */
  purchase: CourseDiamondPurchase;
  requestKey: string;
  requestedDiamonds: number;
  reason: string;
  createdAt: string;
  /** Null while it waits. A decision without a refund is a rejection. */
  decision: { reason: string; at: string; refund: { id: string; diamonds: number } | null } | null;
}

function createCourseRefunds({ accounts, coursePurchases }: World) {
  // Purchases are listed newest first, so the last one is the buyer's first. Both demo buyers need
  // at least one, or the dates below can't be worked out.
  const firstPurchaseOf = ({ id }: { id: string }) => coursePurchases.of(id).at(-1)!;
  const lins = firstPurchaseOf(accounts.lin);
  const after = ({ paidAt }: CourseDiamondPurchase, days: number) =>
    timeText(Date.parse(paidAt) + days * DAY_MS);
  // Both ids are made from the reason, so each sample needs a reason of its own.
  const earlier = (
    purchase: CourseDiamondPurchase,
    days: number,
    requestedDiamonds: number,
    reason: string,
  ) => ({
    id: idOf(`refund request ${reason}`),
    purchase,
    requestKey: idOf(`key of refund request ${reason}`),
    requestedDiamonds,
    reason,
    createdAt: after(purchase, days),
  });
  // These decisions are written down directly instead of going through `decideCourseRefund`. The
  // purchase already starts with its `refundedDiamonds`, and deciding again would add them a
  // second time.
  const all: CourseRefundRequest[] = [
    { ...earlier(firstPurchaseOf(accounts.chen), 88, 1000, '有两节和线下读书会讲的一样。'), decision: null },
    {
      ...earlier(lins, 77, 2000, '说好的两次直播答疑都没有举行。'),
      decision: {
        reason: '答疑确实取消了，按这两次的比例退回。',
        at: after(lins, 79),
        refund: { id: idOf('refund for the cancelled answers'), diamonds: lins.refundedDiamonds },
      },
    },
    {
      ...earlier(lins, 30, lins.diamondAmount, '搬家以后没有阳台了。'),
      decision: {
        reason: '课程已学过半，不能全额退回；窗台也能种，可以接着学。',
        at: after(lins, 31),
        refund: null,
      },
    },
  ];
  return {
    /** The requests of all buyers, newest first. */
    all,
    // Compares objects, not ids, so a copy of a purchase finds no requests.
    of: (purchase: CourseDiamondPurchase) => all.filter((request) => request.purchase === purchase),
  };
}

type Wish = Pick<CourseRefundRequest, 'purchase' | 'requestKey' | 'requestedDiamonds' | 'reason'>;

/** Takes a request for review. Unless the community decides it first, it's decided as a 'course refund'. */
export function addCourseRefundRequest(world: World, wish: Wish): CourseRefundRequest {
  // The queued review below closes over this object, so a decision made elsewhere must be written
  // to it and not to a copy.
  const request: CourseRefundRequest = {
    id: randomUUID(),
    ...wish,
    createdAt: world.timestamp(),
    decision: null,
  };
  world.courseRefunds.all.unshift(request);
  world.later.add('course refund', (verdict) => {
    // The review stays queued even when somebody has decided in the meantime. Without this check
    // it would replace that decision and could credit the diamonds twice.
    if (request.decision) return;
    if (verdict === 'approved')
      decideCourseRefund(world, request, '情况属实，同意退回。', wish.requestedDiamonds);
    else decideCourseRefund(world, request, '不符合本课程的退钻条件。', null);
  });
  return request;
}

export const courseRefundDecided = createEvent<CourseRefundRequest>();

/** Rejects a request, or returns so many diamonds at once. Whoever has all of them back loses the course. */
export function decideCourseRefund(
  world: World,
  request: CourseRefundRequest,
  reason: string,
  diamonds: number | null,
): void {
  const { purchase } = request;
  // One time serves for both the decision and the end of the access, so the two agree exactly.
  const at = world.timestamp();
  // Only null means rejection. An amount of 0 would still be recorded as a refund.
  request.decision = { reason, at, refund: diamonds === null ? null : { id: randomUUID(), diamonds } };
  if (diamonds !== null) {
    // Raised before the comparison below, which looks at the sum of all refunds. With 1280 of 5000
    // already returned, another 3720 makes the two equal and ends the access, while 3000 leaves it
    // open.
    purchase.refundedDiamonds += diamonds;
    world.diamonds.move(purchase.userId, 'course_refund', diamonds, 'course', purchase.courseId);
    const entitlement = world.learning.entitlements.find(({ id }) => id === purchase.entitlementId);
    if (entitlement && purchase.refundedDiamonds === purchase.diamondAmount) entitlement.expiresAt = at;
  }
  // Comes last, so listeners find the decision, the purchase and the balance up to date.
  courseRefundDecided.emit(request, world);
}

/**
 * Derived from the decision rather than stored, so the two can't disagree. There is no state
 * between approval and execution, as the diamonds move in the same call.
 */
function statusOf({ decision }: CourseRefundRequest) {
  if (!decision) return 'pending';
  return decision.refund ? 'executed' : 'rejected';
}

/** A request as its buyer gets it. */
export function courseRefundRequestView(request: CourseRefundRequest) {
  const { id, purchase, requestedDiamonds, reason, createdAt, decision } = request;
  const subject = { courseDiamondPurchaseId: purchase.id, courseId: purchase.courseId };
  // Undefined while the request waits and null after a rejection. The `?? null` further down turns
  // both into null, so the buyer gets the same fields in each case.
  const refund = decision?.refund && {
    kind: 'course_diamond_refund',
    id: decision.refund.id,
    ...subject,
    returnedDiamonds: decision.refund.diamonds,
    createdAt: decision.at,
  };
  return {
    kind: 'course_diamond_refund_request',
    id,
    ...subject,
    status: statusOf(request),
    requestedDiamonds,
    approvedDiamonds: refund?.returnedDiamonds ?? null,
    reason,
    decisionReason: decision?.reason ?? null,
    createdAt,
    decidedAt: decision?.at ?? null,
    executedAt: refund?.createdAt ?? null,
    refund: refund ?? null,
  };
}

declare module '../world' {
  interface World {
    courseRefunds: ReturnType<typeof createCourseRefunds>;
  }
}

addToWorld('courseRefunds', createCourseRefunds);
