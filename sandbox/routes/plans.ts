/*
 * Sells yearly plans for money and shows what a community runs on. Importing the module registers
 * the goods kind community_plan, whose offer checks the buyer's right and prices the plan, and
 * whose deliver later puts it into force. The routes read the same plan name and terms back, each
 * after the finance.manage check.
 */
import { LEGAL_OPERATOR_NAME } from '../../src/auth/legal/legalBundleFacts';
import { found, pageOf } from '../answers';
import { refuse, routes } from '../route';
import type { World } from '../world';
import type { Account } from '../world/accounts';
import { goods } from '../world/goods';
import { allocationOf, annualTermOf, type Plan, planOf, PLANS } from '../world/plans';
import { managedCommunity } from './communities';

const financedBy = (world: World, id: string, account: Account) =>
  managedCommunity(world, id, account, 'finance.manage');

goods.add('community_plan', {
  offer({ account, body }, world) {
    const community = financedBy(world, String(body.communityId), account);
    const plan = found(
      PLANS.find(({ id }) => id === body.subjectId),
      'PRODUCT_UNAVAILABLE',
      '版本不存在',
    );
    // The rank must rise: from rank 2, a plan of rank 3 can be bought, while 2 and 1 are refused.
    if (plan.rank <= planOf(community).rank) throw refuse(409, 'PRODUCT_UNAVAILABLE', '只能购买更高的版本');
    return {
      subjectId: plan.id,
      subjectTitle: `${plan.name}年费`,
      communityId: community.id,
      priceMinor: plan.priceMinor,
      payee: { type: 'official', displayName: LEGAL_OPERATOR_NAME },
      // Works on the community and plan captured when the offer was made, and does not check the
      // rank again.
      deliver({ order }) {
        community.planName = plan.name;
        // The term is counted from delivery, not from the offer, and replaces an earlier term of
        // the community.
        world.plans.terms.set(community.id, annualTermOf(plan, order.id, world.now()));
      },
    };
  },
});

/** The edition that a community runs on, and its quota. */
export const planRoutes = routes({
  'GET /communities/{id}/plan': ({ account, params }, world) => {
    const community = financedBy(world, params.id, account);
    const current = planOf(community);
    // Compares by object identity, so planOf has to return the very entry of PLANS. With a copy,
    // no plan in the list would be marked as current.
    const view = (plan: Plan) => ({ ...plan, current: plan === current });
    return {
      communityId: community.id,
      currentPlan: view(current),
      plans: PLANS.map(view),
      annualTerm: world.plans.terms.get(community.id) ?? null,
    };
  },

  'GET /communities/{id}/resources': ({ account, params }, world) =>
    allocationOf(world, financedBy(world, params.id, account)),

  'GET /communities/{id}/resources/entitlements/page': (request, world) => {
    const { id } = financedBy(world, request.params.id, request.account);
    return pageOf(
      request,
      world.plans.entitlements.filter(({ communityId }) => communityId === id),
    );
  },
});
