/*
 * Quotes a community plan in diamonds and carries out the purchase. A quote fixes the price and
 * the time until which it holds; `buyPlan` then changes the community, its term, the buyer's
 * diamonds and the past orders together, and returns a receipt. The quotes, receipts and resolved
 * operation keys have their lists in the world, but `buyPlan` doesn't touch those: storing the
 * receipt is left to the caller.
 */
import { randomUUID } from 'node:crypto';

import { addToWorld, type World } from '../world';
import type { Community } from './communities';
import { paidInDiamonds } from './orders';
import { annualTermOf, type Plan, planOf } from './plans';
import { timeText } from './time';

/**
 * Ends up only in the quote's `expiresAt`. `buyPlan` doesn't compare that with the clock, so its
 * caller has to.
 */
const QUOTE_MS = 10 * 60_000;

/** A plan takes one diamond for each yuan, far below the usual rate, so that a demo member can afford one. */
export const quotePlan = (world: World, buyerUserId: string, community: Community, plan: Plan) => ({
  quoteId: randomUUID(),
  buyerUserId,
  communityId: community.id,
  planId: plan.id,
  planCode: plan.code,
  planName: plan.name,
  planVersion: plan.effectiveFrom,
  currentPlanId: planOf(community).id,
  currentTermOrderId: world.plans.terms.get(community.id)?.orderId ?? null,
  currency: 'CNY',
  priceMinor: plan.priceMinor,
  diamondAmount: plan.priceMinor / 100,
  availableDiamonds: world.diamonds.of(buyerUserId).availableDiamonds,
  createdAt: world.timestamp(),
  expiresAt: timeText(world.now() + QUOTE_MS),
  termPolicy: {
    duration: 'calendar_year',
    timeZone: 'Asia/Shanghai',
    startsFrom: 'verified_payment',
    renewal: 'manual',
    automaticDebit: false,
  },
});
export type PlanQuote = ReturnType<typeof quotePlan>;

export const namesOf = ({ buyerUserId, communityId, planId, quoteId }: PlanQuote, operationKey: string) => ({
  buyerUserId,
  communityId,
  planId,
  quoteId,
  operationKey,
});

/** Takes the diamonds, begins the year and leaves an order. The answer is the receipt. */
export function buyPlan(
  world: World,
  community: Community,
  plan: Plan,
  quote: PlanQuote,
  operationKey: string,
) {
  // The amounts come from the quote, so the buyer pays what was quoted: 999 yuan is 99900 minor
  // units and 999 diamonds. The name and term come from `plan`, which must be the plan that was
  // quoted.
  const { buyerUserId, diamondAmount, priceMinor } = quote;
  // The new order id ties together the term, the diamond movement, the order and the receipt.
  const term = annualTermOf(plan, randomUUID(), world.now());
  const { orderId, startsAt, expiresAt } = term;
  // `planOf` finds a plan by this name, so the assignment is what switches the community over.
  community.planName = plan.name;
  // Replaces any earlier term. The new year runs from now, not from the end of the old one.
  world.plans.terms.set(community.id, term);
  world.diamonds.move(buyerUserId, 'community_plan_purchase', -diamondAmount, 'order', orderId);
  world.pastOrders.unshift({
    id: orderId,
    orderNo: `ZT${world.now()}9`,
    subjectType: 'community_plan',
    subjectId: plan.id,
    subjectTitle: `${plan.name}年费`,
    communityId: community.id,
    buyerUserId,
    status: 'paid',
    createdAt: startsAt,
    ...paidInDiamonds(diamondAmount),
  });
  // The receipt takes the buyer's first ledger entry for the movement made above, so no other
  // movement may come between.
  return {
    id: randomUUID(),
    ...namesOf(quote, operationKey),
    orderId,
    diamondTransactionId: world.diamonds.of(buyerUserId).ledger[0]!.id,
    diamondAmount,
    currency: 'CNY',
    priceMinor,
    status: 'paid',
    paidAt: startsAt,
    term: { orderId, startsAt, expiresAt, renewal: 'manual', automaticDebit: false },
  };
}

const createPlanPurchases = () => ({
  quotes: [] as PlanQuote[],
  receipts: [] as ReturnType<typeof buyPlan>[],
  /** How each operation key was resolved. Nothing is bought under one of these any more. */
  terminals: new Map<string, { terminalId: string; finalizedAt: string }>(),
});

declare module '../world' {
  interface World {
    planPurchases: ReturnType<typeof createPlanPurchases>;
  }
}

addToWorld('planPurchases', createPlanPurchases);
