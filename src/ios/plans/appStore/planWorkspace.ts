/*
 * Reads the community's plan workspace, decides whether a higher plan may be bought, and condenses
 * the agreed state into a comparable text. `readPlanReply` comes first, as the other two work on
 * its result. It checks the held plan at once but passes the plan list and the term on unjudged;
 * `requireEligible` examines those against a given time.
 */
import { isDateTime } from '../../../core/dateTime';
import { isUuidText } from '../../../core/ids';
import { isSafeInteger, recordOf, recordsIn } from '../../../core/json';
import { is } from '../../../core/shape';
import { instantOf, same } from '../planValues';
import { demand, refusal } from './CommunityPlanPurchaseError';

const PLAN_FIELDS = [
  'id',
  'rank',
  'priceMinor',
  'platformFeeBps',
  'memberLimit',
  'adminSeats',
  'storageBytes',
  'peakBandwidthMbps',
  'cdnTrafficBytes',
  'effectiveFrom',
  'effectiveTo',
  'active',
  'current',
];
const TERM_FIELDS = ['orderId', 'planId', 'startsAt', 'expiresAt', 'revokedAt', 'automaticDebit'];

const currentPlan = is.record({
  id: isUuidText,
  current: is.equal(true),
  rank: is.integer(0),
  priceMinor: is.integer(0),
});

/**
 * A year must be unrevoked, without automatic debit, and expire strictly after it starts.
 */
export const validTerm = is
  .record({
    orderId: isUuidText,
    planId: isUuidText,
    startsAt: isDateTime,
    expiresAt: isDateTime,
    automaticDebit: is.equal(false),
    revokedAt: is.equal(null),
  })
  .where(({ startsAt, expiresAt }) => instantOf(expiresAt) > instantOf(startsAt));

/** The plans keep all their fields: a purchase compares them before each step. */
export function readPlanReply(reply: unknown, communityId: string) {
  const workspace = recordOf(reply);
  demand(workspace.communityId === communityId && Array.isArray(workspace.plans), 'plan');
  // The raw fields stay, with the checked ones laid over them. A missing term becomes null, so
  // later code has one case for "no term".
  return {
    communityId,
    currentPlan: {
      ...recordOf(workspace.currentPlan),
      ...currentPlan.require(workspace.currentPlan, refusal('plan')),
    },
    plans: recordsIn(workspace.plans),
    annualTerm: workspace.annualTerm ?? null,
  };
}
export type PlanReply = ReturnType<typeof readPlanReply>;

/** Only a higher plan that is on sale can be bought, from a free plan or during a year that is paid for. */
export function requireEligible(
  { currentPlan: held, plans, annualTerm }: PlanReply,
  planId: string,
  now: number,
): void {
  // A second entry with the same id refuses the purchase, as it would be unclear which one is
  // meant.
  const [target, twin] = plans.filter(({ id }) => same(id, planId));
  demand(target?.active === true && target.current === false && !twin && !same(planId, held.id), 'plan');
  // With a held rank of 1 the target needs at least 2, and a price of at least 1.
  demand(isSafeInteger(target.rank, held.rank + 1) && isSafeInteger(target.priceMinor, 1), 'plan');
  demand(instantOf(target.effectiveFrom) <= now, 'plan');
  // The end is exclusive: a plan whose `effectiveTo` equals `now` is no longer on sale.
  demand(target.effectiveTo === null || instantOf(target.effectiveTo) > now, 'plan');
  if (annualTerm === null) return demand(held.priceMinor === 0, 'plan');

  const term = validTerm.require(annualTerm, refusal('plan'));
  const isOfHeldPlan = same(term.planId, held.id);
  const isRunning = instantOf(term.expiresAt) > now;
  // A free member may still show the term of an earlier plan. One that expired on 2026-06-01 has
  // lapsed at that instant; one that runs until 2027 blocks the purchase.
  const hasLapsed = held.priceMinor === 0 && !isOfHeldPlan && !isRunning;
  demand(instantOf(term.startsAt) <= now && (hasLapsed || (isOfHeldPlan && isRunning)), 'plan');
}

/**
 * The field list fixes the order, so the same values give the same text however the reply sorts
 * its keys. A missing field becomes null in the JSON.
 */
const tuple = (value: unknown, fields: string[]) => fields.map((field) => recordOf(value)[field]);

/** What the owner agreed to, as a text that is stored and compared. */
export function planSnapshot({ currentPlan: held, plans, annualTerm }: PlanReply, planId: string): string {
  const target = plans.find(({ id }) => same(id, planId));
  demand(target, 'plan');
  const term = annualTerm === null ? null : tuple(annualTerm, TERM_FIELDS);
  return JSON.stringify([tuple(held, PLAN_FIELDS), tuple(target, PLAN_FIELDS), term]);
}
