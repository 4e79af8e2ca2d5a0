/*
 * Runs the plan purchase client against a sandbox server and a scripted store, then checks the
 * readers and the release gate alone. The purchase tests change the sale, the product or a reply
 * between steps, and then compare three things: the reason of the refusal, the number of orders
 * sent and the number of payment sheets opened. The later tests feed plain fixtures to the
 * functions, with one valid workspace and one valid order as the base that each case departs from.
 */
import { expect, test } from 'vitest';

import type { Sandbox } from '../../../../sandbox/sandbox';
import { type JsonRecord, recordOf } from '../../../core/json';
import { PRODUCTION_API_BASE } from '../../../core/settings';
import { surviveCrashes } from '../../../core/testing/crashes';
import { testReader } from '../../../core/testing/replies';
import { connectSandbox } from '../../../core/testing/sandbox';
import { createMemoryStore, setSecureStore, type StoredValues } from '../../../platform/secureStore.node';
import { appStoreClient, planId, scriptedStore } from '../../testing/planBuyer';
import { readOrderIntent, readOrderRecovery } from './planOrder';
import { readPlanReply, requireEligible } from './planWorkspace';
import { allowsIOSCommunityPlanPurchase } from './releaseGate';

const ORDER = 'POST /orders';
const { signal } = new AbortController();

/**
 * Reads the sandbox's own sales, so a test sees what the server holds and not what the client
 * believes.
 */
const planSales = ({ world }: Pick<Sandbox, 'world'>) =>
  world.payments.sales.filter(({ order }) => order.subjectType === 'community_plan');

/**
 * Clients made by `clientWith` share the token, the sandbox and the store unless `more` replaces
 * the store, so a second client meets what the first one left. `sale()` looks up the first plan
 * sale at each call, and works only once an order exists.
 */
async function owner() {
  const sandbox = connectSandbox();
  const token = await sandbox.signIn();
  const store = scriptedStore(sandbox.world.accounts.lin.id);
  const clientWith = (more: Parameters<typeof appStoreClient>[2]) =>
    appStoreClient(sandbox.world, token, { store: store.port, ...more });
  return { ...sandbox, store, clientWith, client: clientWith({}), sale: () => planSales(sandbox)[0]! };
}

/** Sets one field of one record of a reply. */
const spoiling = (part: string, fields: JsonRecord) => (reply: unknown) => ({
  ...recordOf(reply),
  [part]: { ...recordOf(recordOf(reply)[part]), ...fields },
});

test('one order is paid once, and its outcome is only ever read', async () => {
  const { client, clientWith, store, sale, sent } = await owner();
  expect(await client.recover(signal)).toEqual({ status: 'none', orderId: null });
  // Not awaited yet, so the second client's recovery arrives while the purchase is still under way
  // and is refused.
  const buying = client.purchase(signal);
  await expect(clientWith({}).recover(signal)).rejects.toMatchObject({ reason: 'existing' });
  const { orderId } = await buying;
  // The flag makes recovery turn to the store as well. The store gets the order's id both as
  // record id and as account token.
  expect(await client.recover(signal, true)).toEqual({ status: 'pending', orderId });
  expect(store.recovered).toMatchObject([
    { recordId: orderId, appleAccountToken: orderId, productId: 'plan.year' },
  ]);

  // Payment alone isn't enough: until the sale is delivered, `isInForce` finds no year that
  // belongs to this order.
  sale().order.status = 'paid';
  expect((await client.recover(signal, true)).status).toBe('activation_pending');
  sale().deliver(sale());
  expect((await client.recover(signal)).status).toBe('active');
  // The year is delivered and running, but a `paidAt` in 2020 no longer equals its start, so the
  // plan isn't reported as active.
  const early = clientWith({ change: spoiling('order', { paidAt: '2020-01-01T00:00:00Z' }) });
  expect((await early.recover(signal)).status).toBe('activation_pending');
  sale().order.status = 'partially_refunded';
  expect((await client.recover(signal)).status).toBe('needs_review');

  // Even with nothing pending in the store, the journal's record still blocks a second purchase.
  // The counts stand for one order, one sheet and one store recovery, the one made while payment
  // was pending.
  store.pending = null;
  await expect(client.purchase(signal)).rejects.toMatchObject({ reason: 'existing' });
  expect([sent(ORDER).length, store.sheets, store.recovered.length]).toEqual([1, 1, 1]);
});

// The order asks for 299900 fen. 2998.99 yuan gives 299899, one too few; 3000 gives 300000;
// 2999.001 has no exact amount in fen. The last case passes the price check, but 257 characters
// exceed the 256 that the journal allows for `displayPrice`, so the save fails.
test.each([
  [{ price: 2998.99 }, 'price'],
  [{ price: 2999.001 }, 'price'],
  [{ price: 3000 }, 'price'],
  [{ currency: 'USD' }, 'product'],
  [{ typeIOS: 'auto-renewable-subscription' }, 'product'],
  [{ displayPrice: '¥'.repeat(257) }, 'stored'],
])('a wrong product opens no sheet and leaves the order bound, case %#', async (change, reason) => {
  const { client, store } = await owner();
  Object.assign(store.product, change);
  await expect(client.purchase(signal)).rejects.toMatchObject({ reason });
  // The product id was saved before the checks failed and the checkout wasn't, so the order stays
  // tied to 'plan.year' without an agreed price.
  const record = await client.readLocal();
  expect([store.sheets, record?.productId, record?.checkout]).toEqual([0, 'plan.year', undefined]);
});

// A null token is refused because only its presence counts. In the last case 299900 - 1 is 299899
// and not the 299900 paid, so the money contradicts itself and the reason is 'price' instead of
// 'order'.
test.each([
  ['payment', { developmentConfirmToken: null }, 'order'],
  ['payment', { clientPayload: { productId: 'plan.year', appAccountToken: planId('free') } }, 'order'],
  ['order', { subjectId: planId('flagship') }, 'order'],
  ['order', { communityId: planId('free') }, 'order'],
  ['order', { money: { listPriceMinor: 299_900, discountMinor: 1, paidMinor: 299_900 } }, 'price'],
])('a wrong %s opens no sheet, case %#', async (part, fields, reason) => {
  const { clientWith, store } = await owner();
  await expect(clientWith({ change: spoiling(part, fields) }).purchase(signal)).rejects.toMatchObject({
    reason,
  });
  expect(store.sheets).toBe(0);
});

// The row with null changes the plan instead of the product: the callback gives the running term
// another order id, which is one of the fields in the plan snapshot.
test.each([
  ['plan', null],
  ['price', { displayPrice: '¥3,999.00' }],
  ['price', { price: 3999 }],
])('a %s that changes while the member confirms opens no sheet, case %#', async (reason, product) => {
  const { client, store, world } = await owner();
  // The scripted store calls this between the first look at the product and the sheet, so the
  // client must compare again to notice.
  store.meanwhile = () => {
    if (product) store.product = { ...store.product, ...product };
    else world.plans.terms.get(world.communities.reading.id)!.orderId = planId('free');
  };
  await expect(client.purchase(signal)).rejects.toMatchObject({ reason });
  expect(store.sheets).toBe(0);
});

test('only a payment that was cancelled inside the app is continued, and only while its order is open', async () => {
  const { client, store, sent, sale } = await owner();
  // The scripted cancellation comes before the sheet counts as opened, which is why the final
  // count is one.
  store.cancels = true;
  await expect(client.purchase(signal)).rejects.toThrow('COMMUNITY_PLAN_PURCHASE_CANCELLED');
  store.cancels = false;
  // A closed order refuses to continue. Once it is open again the sheet appears, and from then on
  // a further attempt meets the pending payment.
  sale().order.status = 'closed';
  await expect(client.continuePurchase(signal)).rejects.toMatchObject({ reason: 'order' });
  sale().order.status = 'pending_payment';
  await client.continuePurchase(signal);
  await expect(client.continuePurchase(signal)).rejects.toMatchObject({ reason: 'pending' });
  expect([sent(ORDER).length, store.sheets]).toEqual([1, 1]);
});

test('an order whose reply was lost is found, and the record is never pointed at another', async () => {
  const { client, clientWith, faults, sale } = await owner();
  // The server handles the order and only its reply is lost, so the order exists while the client
  // saw a failure.
  faults.once(ORDER, { lost: 'after' });
  await expect(client.purchase(signal)).rejects.toThrow();
  // Recovery still refuses, yet it has stored the order's id on the way. That id is what the next
  // client compares with when the reply names a different order.
  await expect(client.recover(signal, true)).rejects.toMatchObject({ reason: 'pending' });
  const other = clientWith({ change: spoiling('order', { id: planId('free') }) });
  await expect(other.recover(signal)).rejects.toMatchObject({ reason: 'order' });
  expect(await client.readLocal()).toMatchObject({ orderId: sale().order.id, productId: null });
});

test('a store that serves another account orders nothing', async () => {
  const { clientWith, world, sent } = await owner();
  // The store port belongs to another member than the signed-in account, so its `ownerUserId`
  // doesn't match the scope and the purchase stops before an order is sent.
  const store = scriptedStore(world.accounts.chen.id).port;
  await expect(clientWith({ store }).purchase(signal)).rejects.toMatchObject({ reason: 'unavailable' });
  expect(sent(ORDER)).toEqual([]);
});

test('switched off, nothing is ordered; and a record that vanishes while the app runs is not taken for none', async () => {
  const stored: StoredValues = new Map();
  setSecureStore(createMemoryStore(stored));
  const { client, clientWith, sent } = await owner();
  await expect(clientWith({ enabled: false }).purchase(signal)).rejects.toMatchObject({
    reason: 'unavailable',
  });
  expect(sent(ORDER)).toEqual([]);
  await client.purchase(signal);
  // Empties the storage behind the app's back. The journal still remembers what it wrote in this
  // run, so the missing record is an error and not a fresh start.
  stored.clear();
  await expect(client.readLocal()).rejects.toMatchObject({ reason: 'stored' });
});

test('a purchase survives a crash anywhere', () =>
  surviveCrashes({
    write: async ({ sandbox, token }) =>
      (await import('../../testing/planBuyer')).appStoreClient(sandbox.world, token).purchase(signal),
    async restart({ sandbox, token }) {
      const client = (await import('../../testing/planBuyer')).appStoreClient(sandbox.world, token);
      // Any status other than 'none' counts as a purchase that left a trace.
      return (await client.recover(signal)).status === 'none' ? 'nothing' : 'pending';
    },
    // Counts the plan sales that the sandbox holds.
    effects: (sandbox) => planSales(sandbox).length,
  }));

/**
 * `ID` serves as order, account and token id alike; the readers only need it to be a UUID that
 * matches where it must.
 */
const [HELD, TARGET, ID] = [planId('growth'), planId('professional'), planId('free')];
const held = { id: HELD, rank: 1, priceMinor: 100, current: true };
const target = {
  id: TARGET,
  rank: 2,
  priceMinor: 200,
  active: true,
  current: false,
  effectiveFrom: '2024-01-01',
  effectiveTo: null,
};
const term = {
  orderId: ID,
  planId: HELD,
  startsAt: '2026-01-01',
  expiresAt: '2027-01-01',
  revokedAt: null,
  automaticDebit: false,
};
const workspace = { communityId: 'c', currentPlan: held, plans: [target], annualTerm: term };
const free = { ...held, priceMinor: 0 };

// The clock stands at 2026-06-01. A term that expires on that day has ended: it frees a member who
// is back on a free plan (case 2) but blocks one whose paid plan is still held (case 5). Case 3
// differs from case 2 only in its expiry in 2027, so the other plan's year is still running. The
// last case ends the sale on the same day, which is already too late.
test.each([
  [{}, true],
  [{ currentPlan: free, annualTerm: undefined }, true],
  [{ currentPlan: free, annualTerm: { ...term, planId: TARGET, expiresAt: '2026-06-01' } }, true],
  [{ currentPlan: free, annualTerm: { ...term, planId: TARGET } }, false],
  [{ annualTerm: null }, false],
  [{ annualTerm: { ...term, expiresAt: '2026-06-01' } }, false],
  [{ annualTerm: { ...term, revokedAt: '2026-02-01' } }, false],
  [{ plans: [target, target] }, false],
  [{ plans: [{ ...target, rank: 1 }] }, false],
  [{ plans: [{ ...target, effectiveTo: '2026-06-01' }] }, false],
])('whether the higher plan can be bought, case %#', (change, isEligible) => {
  const check = () =>
    requireEligible(readPlanReply({ ...workspace, ...change }, 'c'), TARGET, Date.parse('2026-06-01'));
  if (isEligible) expect(check).not.toThrow();
  else expect(check).toThrow('暂时无法确认社群版本或有效期');
});

test('only one kind of build may switch the purchase on', () => {
  const allowed = ['ios', 'production', PRODUCTION_API_BASE, 'disabled', 'true'];
  const others = ['android', 'preview', `${PRODUCTION_API_BASE}/`, 'sandbox', true];
  // Replaces the one argument at `place`. With -1 no position matches, so the five allowed values
  // stay as they are, and that is the only call expected to return true. The last replacement is
  // the boolean `true`, which must not pass for the text 'true'.
  const withOther = (place: number) => {
    const [platform, environment, api, mode, value] = allowed.map((one, at) =>
      at === place ? others[at] : one,
    );
    return allowsIOSCommunityPlanPurchase(platform, environment, api, mode, value);
  };
  expect([-1, 0, 1, 2, 3, 4].filter(withOther)).toEqual([-1]);
});

/**
 * The order id is null, so the readers accept the id that the order brings. They compare only its
 * community and plan with the record.
 */
const record = {
  version: 1,
  api: '',
  accountId: ID,
  communityId: 'c',
  planId: TARGET,
  idempotencyKey: '',
  orderId: null,
  productId: null,
} as const;
/**
 * The amounts agree, 200 - 0 = 200, as the exact price check demands.
 */
const order = {
  id: ID,
  orderNo: 'ZT1',
  subjectTitle: '专业版年费',
  createdAt: '2026-01-01',
  status: 'pending_payment',
  money: { listPriceMinor: 200, discountMinor: 0, paidMinor: 200 },
  refundableRemainingMinor: 0,
  payee: { type: 'official', displayName: '平台' },
  communityId: 'c',
  subjectType: 'community_plan',
  subjectId: TARGET,
  paymentChannel: 'apple_iap',
  snapshot: { planLifecycle: 'annual_order_bound_v1' },
};
const payment = {
  id: HELD,
  channel: 'apple_iap',
  status: 'pending',
  clientPayload: { productId: 'p', appAccountToken: ID },
};

testReader('the current plan', (reply) => readPlanReply(reply, 'c').currentPlan, workspace);
testReader('a plan order', (reply) => readOrderIntent(reply, record), { order, payment });
// The same order and payment fit here too: a recovered payment may be pending, and its shape
// doesn't ask for `clientPayload`.
testReader('a recovered plan order', (reply) => readOrderRecovery(reply, record), {
  status: 'found',
  canCreateNewOrder: false,
  order,
  commercePayment: payment,
});
