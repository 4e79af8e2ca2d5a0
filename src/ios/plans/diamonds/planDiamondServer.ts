/*
 * Gathers the server questions around a diamond purchase: who is signed in, whether the owner may
 * buy, what the wallet holds, and whether the plans still match a quote or a receipt. The checks
 * before a purchase throw a reason that the user can be told, while the one after it only answers
 * yes or no, because the payment has happened by then. The requests go through one connection,
 * tied to the caller's signal.
 */
import { isUuidText } from '../../../core/ids';
import { isOneOf, isRecord, isSafeInteger, recordOf, recordsIn } from '../../../core/json';
import { createIOSCommunityPlanPurchase } from '../appStore/createIOSCommunityPlanPurchase';
import type { PlanPurchaseOriginal } from '../appStore/planJournal';
import { type PlanClientOptions, planConnection } from '../planConnection';
import { instantOf, same, sameId } from '../planValues';
import { demand, refusal } from './PlanDiamondError';
import type { PlanDiamondQuote, PlanDiamondReceipt } from './planDiamondValidators';

type LegacyOriginal = Pick<PlanPurchaseOriginal, 'orderId' | 'planId'> | null;

export interface PlanDiamondServerOptions extends PlanClientOptions {
  /** Answers an earlier purchase in the App Store. Where it answers nothing, this phone's record is read. */
  readLegacyOriginal?: () => LegacyOriginal | undefined | Promise<LegacyOriginal>;
}

/**
 * Statuses in which an App Store order no longer waits for payment. One outside this list, even an
 * unknown one, counts as open and blocks paying with diamonds.
 */
const FINISHED = ['paid', 'partially_refunded', 'refunded', 'cancelled', 'closed'];

/** What one operation asks the server before and after diamonds move. */
export function planDiamondServer(options: PlanDiamondServerOptions, signal: AbortSignal) {
  const { scope, current, readLegacyOriginal } = options;
  const { active, send, requireOwner, planPath } = planConnection(options, signal, refusal('retired'));

  async function readObject(path: string) {
    const reply = await send(path);
    demand(isRecord(reply), 'receipt');
    return reply;
  }

  async function account(): Promise<void> {
    // The session's own account is compared with the scope, so a changed login is noticed before
    // anything is bought in the wrong name.
    demand(same((await readObject('/auth/me')).id, scope.accountId), 'account');
  }

  async function workspace() {
    const { communityId, currentPlan, plans, annualTerm } = recordOf(await send(planPath));
    const currentId = recordOf(currentPlan).id;
    // A reply about another community, or one without a usable current plan or plan list, is
    // refused here, so the callers can compare ids without checking the shape again.
    demand(same(communityId, scope.communityId) && isUuidText(currentId) && Array.isArray(plans), 'quote');
    return { currentId, plans: recordsIn(plans), term: recordOf(annualTerm) };
  }

  return {
    active,
    send,
    account,
    quotePath: `${planPath}-diamond-quote`,
    purchasesPath: `${planPath}-diamond-purchases`,

    /** The owner may buy, unless an order for the App Store is still open: diamonds never pay in its place. */
    async requireBuyer(planId: string): Promise<void> {
      await account();
      await requireOwner(sameId, refusal('account'));
      // The fallback looks at the direct answer: null or undefined leads to the phone's record,
      // but a promise is taken as the answer even if it resolves to null. The App Store client is
      // made with `enabled: false`, since it is needed only for reading.
      const original = await (readLegacyOriginal?.() ??
        createIOSCommunityPlanPurchase({ scope: { ...scope, planId }, enabled: false, current }).readLocal());
      active();
      if (!original) return;
      // A record without an order id can't be looked up, so it might still be paid and blocks the
      // purchase.
      demand(original.orderId, 'legacy');
      const order = await readObject(`/orders/${encodeURIComponent(original.orderId)}`);
      // The order must be the one asked for, in this community and for the recorded plan.
      // Otherwise its status would say nothing about the earlier purchase.
      demand(same(order.id, original.orderId) && same(order.communityId, scope.communityId), 'legacy');
      demand(order.subjectType === 'community_plan' && same(order.subjectId, original.planId), 'legacy');
      demand(isOneOf(FINISHED, order.status), 'legacy');
    },

    async wallet() {
      const wallet = await readObject('/me/diamonds');
      const { userId, availableDiamonds, accountRestricted } = wallet;
      demand(same(userId, scope.accountId) && isSafeInteger(availableDiamonds, 0), 'balance');
      // The restriction must be exactly false, so a missing field refuses as well. The mere
      // presence of a test or environment field is enough to refuse, whatever its value.
      demand(
        accountRestricted === false && !('walletEnvironment' in wallet || 'testDiamonds' in wallet),
        'balance',
      );
      return { ...wallet, availableDiamonds };
    },

    /** The quote is still about the plans as they are now. */
    async matchesWorkspace(quote: PlanDiamondQuote): Promise<void> {
      const { currentId, plans, term } = await workspace();
      // Taking two matches reveals duplicates: if the same id is listed twice, `twin` is set and
      // the quote is refused, as it would be unclear which entry counts.
      const [plan, twin] = plans.filter(({ id }) => same(id, quote.planId));
      demand(plan?.active && !plan.current && !twin, 'quote');
      // Price and code are compared with the live plan, so a quote made before a price change
      // can't be confirmed.
      demand(plan.priceMinor === quote.priceMinor && plan.code === quote.planCode, 'quote');
      // A missing term order id is turned into null, because the quote writes null where there is
      // no current term. Without this, undefined and null would count as a change.
      demand(
        same(currentId, quote.currentPlanId) && (term.orderId ?? null) === quote.currentTermOrderId,
        'quote',
      );
    },

    /** Whether the community runs on the year that this receipt paid for. */
    async applied({ status, planId, orderId, term: paid }: PlanDiamondReceipt): Promise<boolean> {
      // A failed read isn't an error here. The catch calls `active`, which may still throw for a
      // retired page, and otherwise yields nothing, so the answer becomes false.
      const read = await workspace().catch(active);
      if (!read || status !== 'paid') return false;
      const { currentId, term } = read;
      // The plan, the order and both ends of the term must agree. Times are compared as instants
      // and not as text, so 08:00+08:00 and 00:00Z on the same day are equal.
      return (
        same(currentId, planId) &&
        same(term.orderId, orderId) &&
        term.revokedAt === null &&
        term.automaticDebit === false &&
        instantOf(term.startsAt) === instantOf(paid.startsAt) &&
        instantOf(term.expiresAt) === instantOf(paid.expiresAt)
      );
    },
  };
}
export type PlanDiamondServer = ReturnType<typeof planDiamondServer>;
