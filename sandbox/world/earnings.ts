import { addToWorld, type World } from '../world';
import { payeeOf } from './payees';
import { DAY_MS } from './time';

const CREATOR_PERCENT = 90;
const RESERVE_PERCENT = 10;
const SETTLEMENT_MS = 7 * DAY_MS;
const RESERVE_MS = 30 * DAY_MS;

/** What a member paid the platform for something of a creator's, less refunds. A diamond is worth a fen. */
interface Purchase {
  creatorId: string | undefined;
  minor: number;
  paidAt: string;
}

function purchasesOf(world: World): Purchase[] {
  const { courses, posts, payments, coursePurchases, postPurchases, learning } = world;
  const creatorOf = (id: string) => courses.byId(id)?.ownerUserId ?? posts.byId(id)?.authorId;
  // What a community's merchant collects never passes through the platform's account.
  const withMoney = payments.sales
    .filter(({ order }) => order.status === 'paid' && order.payee.type === 'official')
    .map(({ order }) => ({
      creatorId: creatorOf(order.subjectId),
      minor: order.money.paidMinor,
      paidAt: order.createdAt,
    }));
  const coursesForDiamonds = coursePurchases.all.map(
    ({ courseId, diamondAmount, refundedDiamonds, paidAt }) => ({
      creatorId: creatorOf(courseId),
      minor: diamondAmount - refundedDiamonds,
      paidAt,
    }),
  );
  const postsForDiamonds = postPurchases
    .filter(({ status }) => status === 'paid')
    .map(({ postId, diamondAmount, paidAt }) => ({
      creatorId: creatorOf(postId),
      minor: diamondAmount,
      paidAt,
    }));
  // The courses that people had bought when the world began have no orders.
  const wasOrdered = (accountId: string, courseId: string) =>
    payments.sales.some(
      ({ order }) =>
        order.buyerUserId === accountId && order.subjectId === courseId && order.status !== 'pending_payment',
    );
  const earlier = learning.entitlements
    .filter(
      ({ source, accountId, courseId }) =>
        source === 'standalone_purchase' && !wasOrdered(accountId, courseId),
    )
    .filter(({ id }) => !coursePurchases.all.some(({ entitlementId }) => entitlementId === id))
    .map(({ courseId, startsAt }) => ({
      creatorId: creatorOf(courseId),
      minor: courses.byId(courseId)?.priceMinor ?? 0,
      paidAt: startsAt,
    }));
  return [...withMoney, ...coursesForDiamonds, ...postsForDiamonds, ...earlier];
}

/** The withdrawals that were paid or may still be. */
function claimsOf({ withdrawals, corporateWithdrawals }: World, accountId: string) {
  return [
    ...withdrawals.legacy.filter(({ status }) => status !== 'rejected' && status !== 'failed'),
    ...[...withdrawals.personal, ...corporateWithdrawals].filter(({ state }) => state !== 'rejected'),
  ].filter(({ userId }) => userId === accountId);
}

const sumOf = (amounts: { amountMinor: number }[]) =>
  amounts.reduce((sum, { amountMinor }) => sum + amountMinor, 0);

/** It's worked out anew each time, so a purchase, a refund or a withdrawal shows at once. */
export function earningsOf(world: World, accountId: string) {
  const shares = purchasesOf(world)
    .filter(({ creatorId }) => creatorId === accountId)
    .map(({ minor, paidAt }) => ({
      amountMinor: Math.floor((minor * CREATOR_PERCENT) / 100),
      age: world.now() - Date.parse(paidAt),
    }));
  const settled = shares.filter(({ age }) => age >= SETTLEMENT_MS);
  const reserveMinor = Math.floor(
    (sumOf(settled.filter(({ age }) => age < RESERVE_MS)) * RESERVE_PERCENT) / 100,
  );
  const claims = claimsOf(world, accountId);
  const balance = (world.earlierEarnings.get(accountId) ?? 0) + sumOf(settled) - reserveMinor - sumOf(claims);
  return {
    ownerUserId: accountId,
    pendingMinor: sumOf(shares) - sumOf(settled),
    reserveMinor,
    withdrawableMinor: Math.max(0, balance),
    withdrawnMinor: sumOf(claims.filter(({ paidAt }) => paidAt !== null)),
    negativeMinor: Math.max(0, -balance),
    withdrawalRestricted: payeeOf(world, accountId)?.isRestricted ?? false,
  };
}

declare module '../world' {
  interface World {
    /** What the demo's creators earned with things that are no longer in the world, in fen. */
    earlierEarnings: Map<string, number>;
  }
}

addToWorld(
  'earlierEarnings',
  ({ accounts }) =>
    new Map([
      [accounts.lin.id, 620_000],
      [accounts.chen.id, 4_000_000],
      [accounts.named('暗房老徐').id, 86_000],
    ]),
);
