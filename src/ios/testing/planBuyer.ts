/*
 * Sets up the two ways to buy a community plan, with diamonds or through the App Store, for one
 * member and community. For the App Store, `appStoreClient` joins a client to a scripted store and
 * to sandbox replies that are rewritten as Apple orders. The script is shared mutable state: a
 * test sets it, `pay` reads and updates it, and the port shows its pending purchase to the client.
 */
import type { Sandbox } from '../../../sandbox/sandbox';
import { PLANS } from '../../../sandbox/world/plans';
import { financialRequest } from '../../core/finance/financialRequest';
import { recordOf } from '../../core/json';
import { unguardedRequest } from '../../core/testing/unguardedRequest';
import type { StoreProduct } from '../../platform/ports';
import { createIOSCommunityPlanPurchase } from '../plans/appStore/createIOSCommunityPlanPurchase';
import type { PlanPurchaseOptions } from '../plans/appStore/planSteps';
import type { PlanStorePort } from '../plans/appStore/planStorePort';
import {
  createCommunityPlanDiamondPurchase,
  type PlanDiamondOptions,
} from '../plans/diamonds/createCommunityPlanDiamondPurchase';
import type { PendingStorePurchase } from '../store/pendingPurchase';
import type { StorePurchaseRequest } from '../store/storePurchases';

type World = Sandbox['world'];

/**
 * Throws for a code that `PLANS` doesn't hold.
 */
export const planId = (code: string) => PLANS.find((plan) => plan.code === code)!.id;

/** The usual member owns a community on the plan "growth", and has the diamonds for "professional". */
export const planScope = ({ accounts, communities }: World, token: string) => ({
  token,
  accountId: accounts.lin.id,
  communityId: communities.reading.id,
});

export const diamondClient = (world: World, token: string, more: Partial<PlanDiamondOptions> = {}) =>
  createCommunityPlanDiamondPurchase({
    scope: planScope(world, token),
    // Fixed to true, so the client counts as current unless `more` brings another function.
    current: () => true,
    policy: () => ({ purchase: true, recovery: true, resolution: true }),
    ...more,
  });

/** The sandbox sells plans only for WeChat money, since no build lets an Apple order out. This dresses one up. */
function asAppleOrder(world: World, reply: unknown) {
  // The reply's order id finds the sale. A reply whose order has no sale here goes back unchanged.
  const sale = world.payments.sales.find(({ order }) => order.id === recordOf(recordOf(reply).order).id);
  if (!sale) return reply;
  const { order, commercePayment } = sale;
  const { paidMinor } = order.money;
  const paidAt = world.plans.terms.get(order.communityId!)?.startsAt;
  const payment = { ...commercePayment, channel: 'apple_iap' };
  // The list price is set 100 above the paid one, so the sums agree: 9900 paid gives 10000 listed
  // less 100. The token is the order's id in upper case, so a comparison has to ignore case. An
  // unpaid order gets neither of the two times.
  return {
    ...recordOf(reply),
    order: {
      ...order,
      paymentChannel: 'apple_iap',
      refundableRemainingMinor: 0,
      money: { listPriceMinor: paidMinor + 100, discountMinor: 100, paidMinor },
      snapshot: { planLifecycle: 'annual_order_bound_v1' },
      ...(order.status === 'paid' && { paidAt, fulfillmentCompletedAt: paidAt }),
    },
    commercePayment: payment,
    payment: {
      ...payment,
      clientPayload: { productId: 'plan.year', appAccountToken: order.id.toUpperCase() },
    },
  };
}

/** A store that keeps its pending purchase as the client expects it, and counts the sheets that it opens. */
export function scriptedStore(ownerUserId: string) {
  const product: StoreProduct = {
    id: 'plan.year',
    title: '专业版',
    platform: 'ios',
    type: 'in-app',
    typeIOS: 'non-renewing-subscription',
    currency: 'CNY',
    price: 2999,
    displayPrice: '¥2,999.00',
  };
  // Read afresh at each step of `pay`, so a test may change a field between calls or even during
  // one.
  const script = {
    product,
    pending: null as PendingStorePurchase | null,
    cancels: false,
    /** Runs while the member is asked to confirm. */
    meanwhile: () => {},
    sheets: 0,
    recovered: [] as unknown[],
  };

  // Serves both a new purchase and a continued one. It keeps the record in the order created, then
  // submitted, and counts a sheet only at the end.
  async function pay({ annualOriginal, validateProduct, onPrepared, ...subject }: StorePurchaseRequest) {
    // Replaces the whole pending record each time, so nothing of an earlier phase stays behind.
    const keep = (
      storeState: PendingStorePurchase['storeState'],
      phase: 'preparing' | 'app_cancelled_before_dispatch' | 'submitted',
    ) => {
      const annualAttempt = { ...annualOriginal!, phase };
      const own = { version: 3, platform: 'ios', productType: 'in-app', createdAt: '' } as const;
      script.pending = { ...subject, ...own, ownerUserId, storeState, annualAttempt };
    };
    // A refusal here leaves the pending purchase as it was. `meanwhile` runs next, before
    // `cancels` is read, so it can itself make the member cancel.
    validateProduct?.(script.product);
    script.meanwhile();
    if (script.cancels) {
      keep('cancelled', 'app_cancelled_before_dispatch');
      throw new Error('COMMUNITY_PLAN_PURCHASE_CANCELLED');
    }
    // The record has to be there before `onPrepared` runs, since the request promises that order.
    keep('created', 'preparing');
    await onPrepared?.();
    // Checked again because the product may have changed while `onPrepared` was awaited. If this
    // throws, the record stays at `preparing` and no sheet is counted.
    validateProduct?.(script.product);
    keep('submitted', 'submitted');
    script.sheets += 1;
  }

  const port: PlanStorePort = {
    state: () => ({ mode: 'community-plan', connected: true, ownerUserId, pending: script.pending }),
    loadProduct: async () => script.product,
    startPurchase: pay,
    continueOriginal: pay,
    // Only notes the request and leaves the pending purchase alone; `void` drops the number that
    // `push` returns.
    recoverOriginal: async (request) => void script.recovered.push(request),
  };
  // `Object.assign` returns `script` itself, not a copy, so fields set on the result reach `pay`
  // and the port.
  return Object.assign(script, { port });
}

/** Goes past the guard. `change` may spoil a reply about an order. */
export function appStoreClient(
  world: World,
  token: string,
  {
    change = (reply) => reply,
    ...more
  }: Partial<PlanPurchaseOptions> & { change?: (reply: unknown) => unknown } = {},
) {
  const scope = { ...planScope(world, token), planId: planId('professional') };
  // The default store's script can't be reached from outside. To steer it or count its sheets,
  // pass the port of your own `scriptedStore` as `store`.
  return createIOSCommunityPlanPurchase({
    scope,
    enabled: true,
    current: () => true,
    store: scriptedStore(scope.accountId).port,
    // Order replies are dressed as Apple's first, so `change` spoils the finished form. A
    // `request` in `more` replaces all of this, `change` included.
    async request(path, options) {
      const reply = await financialRequest({ token, request: unguardedRequest }, path, options);
      return path.startsWith('/orders') ? change(asAppleOrder(world, reply)) : reply;
    },
    ...more,
  });
}
