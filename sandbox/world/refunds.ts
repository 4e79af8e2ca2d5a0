import { randomUUID } from 'node:crypto';

import { createEvent } from '../events';
import { addToWorld, type World } from '../world';
import { earlierRefunds } from './earlierRefunds';
import type { MemberOrder } from './orders';
import { endRegistration } from './registrations';
import { DAY_MS, timeText } from './time';

export type RefundStatus =
  | 'owner_review'
  | 'owner_approved'
  | 'owner_rejected'
  | 'platform_review'
  | 'platform_approved'
  | 'platform_rejected'
  | 'processing'
  | 'succeeded'
  | 'failed'
  | 'closed';

/** A buyer's wish to have money back. Buyer, owner and merchant all see this one record. */
export interface Refund {
  id: string;
  refundNo: string;
  order: MemberOrder;
  status: RefundStatus;
  requestedMinor: number;
  approvedMinor: number | null;
  refundedMinor: number;
  reason: string;
  /** The reason of the last decision, or that of the appeal while the platform looks at it. */
  decisionReason: string | null;
  decidedByUserId: string | null;
  createdAt: string;
  appealedAt: string | null;
  /** How the buyer's phone finds its request again; null for one that was sent without a key. */
  original: { requestKey: string; fingerprint: string } | null;
}

const REVIEW_MS = 7 * DAY_MS;
const ENDED: RefundStatus[] = ['succeeded', 'platform_rejected', 'closed'];

export const isOpenRefund = ({ status }: Refund): boolean => !ENDED.includes(status);

/** A refund was asked for, or its status has changed. */
export const refundChanged = createEvent<Refund>();

function createRefunds(world: World) {
  const all = earlierRefunds(world);
  const ofOrder = (orderId: string) => all.filter(({ order }) => order.id === orderId);

  /** An order can also be refunded without a request, as when its activity is cancelled. */
  function refundedOf({ id, status, money }: MemberOrder): number {
    if (status === 'refunded') return money.paidMinor;
    return ofOrder(id).reduce((sum, { refundedMinor }) => sum + refundedMinor, 0);
  }

  return {
    /** The refunds of all buyers, newest first. */
    all,
    byId: (id: string) => all.find((refund) => refund.id === id) ?? null,
    ofOrder,
    ofBuyer: (accountId: string) => all.filter(({ order }) => order.buyerUserId === accountId),
    ofCommunity: (communityId: string) => all.filter(({ order }) => order.communityId === communityId),
    refundedOf,
    remainingOf: (order: MemberOrder) =>
      order.status === 'paid' || order.status === 'partially_refunded'
        ? order.money.paidMinor - refundedOf(order)
        : 0,
  };
}

function change(world: World, refund: Refund, changes: Partial<Refund>): void {
  Object.assign(refund, changes);
  refundChanged.emit(refund, world);
}

/** Takes a request for review. Unless an owner decides it first, it's decided as a 'refund review'. */
export function requestRefund(
  world: World,
  wish: Pick<Refund, 'order' | 'requestedMinor' | 'reason' | 'original'>,
): Refund {
  const refund: Refund = {
    id: randomUUID(),
    refundNo: `RF${world.now()}${world.refunds.all.length % 10}`,
    ...wish,
    status: 'owner_review',
    approvedMinor: null,
    refundedMinor: 0,
    decisionReason: null,
    decidedByUserId: null,
    createdAt: world.timestamp(),
    appealedAt: null,
  };
  world.refunds.all.unshift(refund);
  refundChanged.emit(refund, world);
  decideLater(world, refund, 'refund review');
  return refund;
}

/** Takes a rejected request to the platform, which decides it as a 'refund appeal'. */
export function appealRefund(world: World, refund: Refund, reason: string): void {
  change(world, refund, { status: 'platform_review', decisionReason: reason, appealedAt: world.timestamp() });
  decideLater(world, refund, 'refund appeal');
}

function decideLater(world: World, refund: Refund, matter: string): void {
  const { status } = refund;
  world.later.add(matter, (verdict) => {
    if (refund.status !== status) return;
    if (verdict === 'approved') decideRefund(world, refund, refund.requestedMinor, '情况属实，同意退款。');
    else decideRefund(world, refund, null, '不符合退款条件。');
  });
}

/** Rejects a request, or approves so many fen. The provider then pays them as a 'refund payout'. */
export function decideRefund(
  world: World,
  refund: Refund,
  approvedMinor: number | null,
  decisionReason: string,
  decidedByUserId: string | null = null,
): void {
  const decision = { approvedMinor, decisionReason, decidedByUserId };
  if (approvedMinor === null) {
    const status = refund.status === 'platform_review' ? 'platform_rejected' : 'owner_rejected';
    return change(world, refund, { ...decision, status });
  }
  change(world, refund, { ...decision, status: 'processing' });
  world.later.add('refund payout', (verdict) => {
    if (verdict === 'approved') payOut(world, refund, approvedMinor);
    else change(world, refund, { status: 'failed' });
  });
}

function payOut(world: World, refund: Refund, refundedMinor: number): void {
  const { order } = refund;
  const status = refundedMinor < world.refunds.remainingOf(order) ? 'partially_refunded' : 'refunded';
  order.status = status;
  const payment = world.payments.sales.find((sale) => sale.order === order)?.payment;
  if (payment) payment.status = status;
  if (status === 'refunded') takeBack(world, order);
  change(world, refund, { status: 'succeeded', refundedMinor });
}

/** Whoever has all the money back loses the seat or the course. */
function takeBack(world: World, { subjectId, buyerUserId }: MemberOrder): void {
  const registration = world.registrations.byId(subjectId);
  if (registration) endRegistration(world, registration, 'refunded');
  for (const entitlement of world.learning.entitlements) {
    if (entitlement.courseId === subjectId && entitlement.accountId === buyerUserId) {
      entitlement.expiresAt = world.timestamp();
    }
  }
}

const deadline = (from: string) => timeText(Date.parse(from) + REVIEW_MS);

/** A refund as its buyer and its reviewers get it. */
export function refundView(refund: Refund) {
  const { id, refundNo, order, status, requestedMinor, approvedMinor, refundedMinor, createdAt } = refund;
  return {
    id,
    refundNo,
    orderId: order.id,
    applicantUserId: order.buyerUserId,
    status,
    requestedMinor,
    approvedMinor,
    refundedMinor,
    reason: refund.reason,
    decisionReason: refund.decisionReason,
    ownerDecisionBy: deadline(createdAt),
    platformDecisionBy: refund.appealedAt && deadline(refund.appealedAt),
    channelAttemptCount: status === 'succeeded' || status === 'failed' ? 1 : 0,
    lastChannelError: status === 'failed' ? '商户账户余额不足' : null,
    createdAt,
  };
}

/** An order as its buyer gets it. */
export const orderView = ({ refunds }: World, order: MemberOrder) => ({
  ...order,
  refundableRemainingMinor: refunds.remainingOf(order),
});

declare module '../world' {
  interface World {
    refunds: ReturnType<typeof createRefunds>;
  }
}

addToWorld('refunds', createRefunds);
