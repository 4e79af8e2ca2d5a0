import { API_URL } from '../../../core/api';
import { holdsFields, isSameJsonText } from '../../../core/json';
import { createAndroidSecureUuid } from '../../../core/secureIds';
import { is } from '../../../core/shape';
import { isFilledText } from '../../../core/text';
import type { StoreProduct } from '../../../platform/ports';
import { isAnnualStoreAttempt } from '../../store/purchaseChecks';
import { demand, refusal } from './CommunityPlanPurchaseError';
import type { PlanCheckout, PlanPurchaseOriginal } from './planJournal';
import { readOrderIntent } from './planOrder';
import { cnyMinorUnits, productKind } from './planPrices';
import { pendingMatches, type PlanSteps } from './planSteps';
import { planSnapshot } from './planWorkspace';

/** A record whose price was checked. */
type CheckedOut = PlanPurchaseOriginal & { orderId: string; productId: string; checkout: PlanCheckout };

const IN_APP = { platform: 'ios', type: 'in-app' };

/** What the store is asked, for a first payment as for one that is continued. */
function storeRequest({ active }: PlanSteps, record: CheckedOut, appleAccountToken: string) {
  const { planId, idempotencyKey, orderId, productId, communityId } = record;
  const { typeIOS, displayPrice, money } = record.checkout;
  return {
    annualOriginal: { version: 1, planId, idempotencyKey },
    kind: 'commerce',
    recordId: orderId,
    productId,
    productType: 'in-app',
    consumable: typeIOS === 'consumable',
    appleAccountToken,
    successMessage: '付款已确认，请查询年度方案是否已生效。',
    targetScreen: 'resources',
    targetEntityId: communityId,
    validateProduct: (product: StoreProduct | null): void => {
      active();
      demand(product && holdsFields(product, { ...IN_APP, id: productId, typeIOS, displayPrice }), 'price');
      demand(cnyMinorUnits(product) === money.paidMinor, 'price');
    },
  } as const;
}

/** Orders the plan and hands the payment to the store. Each step is in the journal before the next relies on it. */
export async function startPayment(steps: PlanSteps) {
  const { scope, journal, active, store, pending, inspect, originalStored } = steps;
  const { accountId, communityId, planId } = scope;
  store();
  demand(!(await journal.readLocal()) && !pending(), 'existing');
  const agreed = await inspect();
  const snapshot = planSnapshot(agreed, planId);

  async function requireUnchanged(record: PlanPurchaseOriginal): Promise<void> {
    const now = await inspect();
    demand(
      planSnapshot(now, planId) === snapshot && isSameJsonText(now.annualTerm, agreed.annualTerm),
      'plan',
    );
    await originalStored(record);
  }

  async function requireReady(record: PlanPurchaseOriginal): Promise<void> {
    await requireUnchanged(record);
    store();
    demand(!pending(), 'existing');
  }

  const idempotencyKey = `ios-plan-${createAndroidSecureUuid()}`;
  const opened = await journal.save(
    {
      version: 1,
      api: API_URL,
      accountId,
      communityId,
      planId,
      idempotencyKey,
      orderId: null,
      productId: null,
    },
    store,
  );
  await requireReady(opened);
  const reply = await steps.send('/orders', {
    subjectType: 'community_plan',
    subjectId: planId,
    communityId,
    clientPlatform: 'ios',
    idempotencyKey,
  });
  await originalStored(opened);
  const { order, payment } = readOrderIntent(reply, opened);
  const { productId, appAccountToken } = payment.clientPayload;
  const bound = { ...opened, orderId: order.id, productId };
  await journal.save(bound, store);

  const product = await store().loadProduct(productId);
  active();
  await originalStored(bound);
  demand(product && holdsFields(product, { ...IN_APP, id: productId, currency: 'CNY' }), 'product');
  const shown = is
    .record({ typeIOS: productKind, displayPrice: isFilledText })
    .require(product, refusal('product'));
  // The store must charge what this order does, after its discount, and not the plan's list price.
  demand(cnyMinorUnits(product) === order.money.paidMinor, 'price');
  const record: CheckedOut = {
    ...bound,
    checkout: {
      version: 1,
      planSnapshot: snapshot,
      paymentId: payment.id,
      money: { ...order.money },
      ...shown,
    },
  };
  await journal.save(record, store);

  const request = storeRequest(steps, record, appAccountToken);
  await requireReady(record);
  request.validateProduct(product);
  await store().startPurchase({
    ...request,
    async onPrepared() {
      await requireUnchanged(record);
      request.validateProduct(product);
      demand(pendingMatches(pending(), record), 'pending');
    },
  });
  active();
  return { status: 'awaiting_verification', orderId: order.id, displayPrice: shown.displayPrice } as const;
}

/** How far the store's attempt at this record's payment has come; null if it holds none. */
function phaseOf({ pending }: PlanSteps, record: PlanPurchaseOriginal) {
  const held = pending();
  const attempt = held?.annualAttempt;
  if (!pendingMatches(held, record) || !isAnnualStoreAttempt(attempt)) return null;
  return attempt.planId === record.planId && attempt.idempotencyKey === record.idempotencyKey
    ? attempt.phase
    : null;
}

/** The record, if its payment was cancelled inside the app, before the system's sheet could charge anything. */
export async function readContinuable(steps: PlanSteps): Promise<CheckedOut | null> {
  const { scope, journal, active, store, pending } = steps;
  active();
  const record = await journal.readLocal();
  if (!store().continueOriginal || record?.planId !== scope.planId) return null;
  const { checkout, orderId, productId } = record;
  if (!checkout || !orderId || !productId || phaseOf(steps, record) !== 'app_cancelled_before_dispatch')
    return null;
  const isCancelled = holdsFields(pending(), {
    targetScreen: 'resources',
    targetEntityId: scope.communityId,
    storeState: 'cancelled',
    consumable: checkout.typeIOS === 'consumable',
  });
  return isCancelled ? { ...record, orderId, productId, checkout } : null;
}

/** Pays the same order after such a cancel, if nothing about it has changed. */
export async function continuePayment(steps: PlanSteps): Promise<void> {
  const { active, store, inspect, lookup, originalStored } = steps;
  const record = await readContinuable(steps);
  demand(record, 'pending');
  const { planSnapshot: agreed, paymentId, money } = record.checkout;
  const { listPriceMinor, discountMinor, paidMinor } = money;
  store();

  const requireUnchanged = async () => {
    demand(planSnapshot(await inspect(), record.planId) === agreed, 'plan');
    await originalStored(record);
    const found = await lookup(record);
    await originalStored(record);
    demand(found?.order.status === 'pending_payment', 'order');
    demand(holdsFields(found.payment, { id: paymentId, status: 'pending' }), 'order');
    demand(holdsFields(found.order.money, { listPriceMinor, discountMinor, paidMinor }), 'order');
    const phase = phaseOf(steps, record);
    demand(phase === 'app_cancelled_before_dispatch' || phase === 'preparing', 'pending');
  };

  const request = storeRequest(steps, record, record.orderId);
  await requireUnchanged();
  request.validateProduct(await store().loadProduct(record.productId));
  await requireUnchanged();
  await store().continueOriginal?.({ ...request, onPrepared: requireUnchanged });
  active();
}
