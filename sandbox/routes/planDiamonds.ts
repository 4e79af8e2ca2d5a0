/*
 * Sells a year of a higher plan for diamonds in two steps. A quote is stored first, then a
 * purchase names that quote and an operationKey chosen by the client. Receipts are found again by
 * buyer, community and key, so a repeated purchase gets its receipt back. A client that does not
 * know how its request ended can resolve the key, which returns the receipt if there is one and
 * closes the key to later purchases.
 */
import { randomUUID } from 'node:crypto';

import { found, textOf } from '../answers';
import { refuse, routes, type SandboxRequest } from '../route';
import type { World } from '../world';
import type { Account } from '../world/accounts';
import { type Community, membershipOf } from '../world/communities';
import { buyPlan, namesOf, quotePlan } from '../world/planPurchases';
import { planOf, PLANS } from '../world/plans';
import { managedCommunity } from './communities';

type Request = SandboxRequest<'id', Account>;

/**
 * Two conditions hold here: the finance.manage capability, and the role of owner. A manager with
 * the capability alone gets a 403.
 */
function ownCommunity({ account, params }: Request, world: World): Community {
  const community = managedCommunity(world, params.id, account, 'finance.manage');
  const isOwner = membershipOf(community, account.id)?.role === 'owner';
  if (!isOwner) throw refuse(403, 'FORBIDDEN', '仅社群主可以购买年度方案');
  return community;
}

function planOnSale(community: Community, planId: unknown) {
  const plan = PLANS.find(
    ({ id, code }) => id === planId && (code === 'professional' || code === 'flagship'),
  );
  // The rank has to be strictly higher, so the current plan cannot be bought again in this way,
  // nor a lower one.
  if (!plan || plan.rank <= planOf(community).rank)
    throw refuse(409, 'PRODUCT_UNAVAILABLE', '此版本不能用钻石购买');
  return plan;
}

const receiptOf = ({ account, params }: Request, { planPurchases }: World, key: unknown) =>
  planPurchases.receipts.find(
    (one) => one.buyerUserId === account.id && one.communityId === params.id && one.operationKey === key,
  ) ?? null;

/**
 * Shared by purchase and resolve. The quote must belong to this account and this community,
 * otherwise it counts as not found.
 */
function operationOf(request: Request, world: World) {
  const { account, params, body } = request;
  const operationKey = textOf(body.operationKey);
  if (!operationKey) throw refuse(400, 'VALIDATION_ERROR', 'operationKey 无效');
  const own = world.planPurchases.quotes.find(
    (one) => one.quoteId === body.quoteId && one.buyerUserId === account.id && one.communityId === params.id,
  );
  const quote = found(own, 'PLAN_QUOTE_NOT_FOUND', '报价不存在');
  return { operationKey, quote, receipt: receiptOf(request, world, operationKey) };
}

/** A year of a higher plan, paid with the owner's diamonds. */
export const planDiamondRoutes = routes({
  'POST /communities/{id}/plan-diamond-quote': (request, world) => {
    const community = ownCommunity(request, world);
    const quote = quotePlan(world, request.account.id, community, planOnSale(community, request.body.planId));
    // Kept in the world because the purchase sends back just the quoteId; amount and plan are then
    // read from here, not from the client.
    world.planPurchases.quotes.push(quote);
    return quote;
  },

  'POST /communities/{id}/plan-diamond-purchases': (request, world) => {
    const { receipts, terminals } = world.planPurchases;
    const { operationKey, quote, receipt } = operationOf(request, world);
    // Stands before the other checks. Resolving closes the key of a finished purchase too, and the
    // quote may have expired since, yet the buyer must still get the receipt.
    if (receipt) return receipt;
    if (terminals.has(operationKey)) throw refuse(409, 'OPERATION_KEY_CLOSED', '原请求已关闭');
    const community = ownCommunity(request, world);
    // A quote is refused from the very moment it expires, and also when the community is no longer
    // on the plan it was quoted for.
    if (Date.parse(quote.expiresAt) <= world.now() || quote.currentPlanId !== planOf(community).id) {
      throw refuse(409, 'PLAN_QUOTE_CHANGED', '报价已过期或变化');
    }
    const { availableDiamonds, accountRestricted } = world.diamonds.of(quote.buyerUserId);
    if (accountRestricted) throw refuse(403, 'DIAMOND_ACCOUNT_RESTRICTED', '钻石账户受限');
    if (availableDiamonds < quote.diamondAmount) throw refuse(409, 'DIAMOND_INSUFFICIENT', '钻石不足');
    // The plan is looked up and its rank checked once more, as the quote holds only its id. The
    // new receipt goes to the end of the list, where the next line picks it up.
    receipts.push(buyPlan(world, community, planOnSale(community, quote.planId), quote, operationKey));
    return receipts.at(-1);
  },

  'GET /communities/{id}/plan-diamond-purchases': (request, world) =>
    receiptOf(request, world, request.query.operationKey),

  'POST /communities/{id}/plan-diamond-purchases/resolve': (request, world) => {
    if (request.body.confirmClose !== true) throw refuse(400, 'VALIDATION_ERROR', 'confirmClose 无效');
    const { terminals } = world.planPurchases;
    const { operationKey, quote, receipt } = operationOf(request, world);
    // A key that was closed before keeps its first terminalId and time, so resolving twice gives
    // the same closing record.
    const terminal = terminals.get(operationKey) ?? {
      terminalId: randomUUID(),
      finalizedAt: world.timestamp(),
    };
    // The key is closed whether or not a receipt was found. Without one, a purchase request that
    // arrives late is refused by the check for closed keys.
    terminals.set(operationKey, terminal);
    const outcome = receipt ? 'receipt_found' : 'key_closed';
    return {
      protocol: 'community-plan-diamond-v1',
      ...namesOf(quote, operationKey),
      ...terminal,
      outcome,
      receipt,
    };
  },
});
