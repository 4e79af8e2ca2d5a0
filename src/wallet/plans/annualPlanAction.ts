/*
 * Decides whether a plan can be bought and what it offers next to the current one, by server time.
 */
import { isSafeInteger } from '../../core/json';
import { serverNow } from '../../core/serverClock';
import type { CommunityPlan } from './resourceRecords';

/**
 * The price must be a whole number from 1 up, so a free plan is never on sale.
 */
export const isOnSale = ({ active, priceMinor }: CommunityPlan): boolean =>
  active && isSafeInteger(priceMinor, 1);

/**
 * The start counts, the end doesn't. An unreadable date gives `NaN`, fails the comparison and
 * leaves the plan out.
 */
const isEffective = ({ effectiveFrom, effectiveTo }: CommunityPlan, now: number) =>
  Date.parse(effectiveFrom) <= now && now < (effectiveTo === null ? Infinity : Date.parse(effectiveTo));

/** What a paid plan offers a community that runs on `currentPlan`. There is no way down, and none sideways. */
export function annualPlanAction(
  plan: CommunityPlan,
  currentPlan: CommunityPlan | null | undefined,
  now = serverNow(),
): 'current' | 'upgrade' | null {
  if (!currentPlan?.current || !isOnSale(plan) || !isEffective(plan, now)) return null;
  if (!isSafeInteger(plan.rank) || !isSafeInteger(currentPlan.rank)) return null;
  const isSame = plan.id === currentPlan.id;
  // The plan's own flag must agree with the ids; on a contradiction nothing is offered.
  if (plan.current !== isSame) return null;
  if (!isSame) return plan.rank > currentPlan.rank ? 'upgrade' : null;
  return plan.priceMinor === currentPlan.priceMinor && plan.rank === currentPlan.rank ? 'current' : null;
}
