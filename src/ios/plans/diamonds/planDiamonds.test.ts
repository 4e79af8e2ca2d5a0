import { expect, onTestFinished, test, vi } from 'vitest';

import { createSandbox } from '../../../../sandbox/sandbox';
import { buyPlan, quotePlan } from '../../../../sandbox/world/planPurchases';
import { PLANS } from '../../../../sandbox/world/plans';
import { surviveCrashes } from '../../../core/testing/crashes';
import { testReader } from '../../../core/testing/replies';
import { connectSandbox } from '../../../core/testing/sandbox';
import { createMemoryStore, setSecureStore, type StoredValues } from '../../../platform/secureStore.node';
import { IOS_RELEASE, setOpenPaths } from '../../../platform/shutPaths.web';
import { appStoreClient, diamondClient, planId, planScope } from '../../testing/planBuyer';
import { communityPlanDiamondFlags } from './planDiamondFlags';
import {
  validatePlanDiamondQuote,
  validatePlanDiamondReceipt,
  validatePlanDiamondResolution,
} from './planDiamondValidators';

const QUOTE = 'POST /communities/{id}/plan-diamond-quote';
const BUY = 'POST /communities/{id}/plan-diamond-purchases';
const PLAN = 'GET /communities/{id}/plan';
const PROFESSIONAL = planId('professional');
const { signal } = new AbortController();

async function owner() {
  const stored: StoredValues = new Map();
  setSecureStore(createMemoryStore(stored));
  const sandbox = connectSandbox();
  const token = await sandbox.signIn();
  const client = diamondClient(sandbox.world, token);
  return {
    ...sandbox,
    token,
    client,
    stored,
    wallet: sandbox.world.diamonds.of(sandbox.world.accounts.lin.id),
    keys: () => [...stored.keys()].filter((key) => key.startsWith('ztv_plan_diamond_v1_005b0022')),
    buy: async (plan = PROFESSIONAL) => client.purchase(await client.quote(plan, signal), signal),
  };
}

test('exactly enough diamonds buy the year, and one fewer stores nothing', async () => {
  const { buy, wallet, keys, world } = await owner();
  wallet.availableDiamonds = 2998;
  await expect(buy()).rejects.toMatchObject({ reason: 'balance' });
  expect(keys()).toEqual([]);
  wallet.availableDiamonds = 2999;
  expect(await buy()).toMatchObject({ applied: true, record: { receipt: { status: 'paid' } } });
  expect([wallet.availableDiamonds, world.communities.reading.planName]).toEqual([0, '专业版']);
});

test.each([
  ['GET /auth/me', 'id', PROFESSIONAL, 'account'],
  ['GET /account/access-context', 'currentCommunity.membershipRole', 'admin', 'account'],
  ['GET /account/access-context', 'currentCommunity.status', 'suspended', 'account'],
  ['GET /me/diamonds', 'testDiamonds', null, 'balance'],
  ['GET /me/diamonds', 'accountRestricted', true, 'balance'],
  [PLAN, 'annualTerm', null, 'quote'],
  [PLAN, 'plans.2.priceMinor', 1, 'quote'],
  [PLAN, 'plans.2.active', false, 'quote'],
])('%s with %s as %j stops a confirmed purchase unsent', async (route, change, to, reason) => {
  const { client, faults, sent, keys } = await owner();
  const quote = await client.quote(PROFESSIONAL, signal);
  faults.once(route, { change, to });
  await expect(client.purchase(quote, signal)).rejects.toMatchObject({ reason });
  expect([...sent(BUY), ...keys()]).toEqual([]);
});

test('a receipt whose year is not in force is kept, and a refund is never taken back', async () => {
  const { client, faults, world } = await owner();
  const quote = await client.quote(PROFESSIONAL, signal);
  faults.once(BUY, { change: 'buyerUserId', to: world.accounts.chen.id });
  await expect(client.purchase(quote, signal)).rejects.toMatchObject({ reason: 'receipt' });
  faults.once(PLAN, { change: 'annualTerm.revokedAt', to: quote.createdAt });
  expect(await client.recover(signal)).toMatchObject({
    applied: false,
    record: { receipt: { status: 'paid' } },
  });

  const receipt = world.planPurchases.receipts[0]!;
  receipt.status = 'refunded';
  expect(await client.recover(signal)).toMatchObject({ applied: false });
  receipt.status = 'paid';
  await expect(client.recover(signal)).rejects.toMatchObject({ reason: 'receipt' });
  expect(await client.readLocal()).toMatchObject({ receipt: { status: 'refunded' } });
});

test('a purchase that never arrived blocks until its key is closed, and is then archived', async () => {
  const { client, buy, faults, sent, keys, stored } = await owner();
  faults.once(BUY, { lost: 'before' });
  await expect(buy()).rejects.toThrow();
  await expect(buy()).rejects.toMatchObject({ reason: 'existing' });
  const { record } = await client.recover(signal);
  const { record: closed } = await client.resolve(record!, signal);
  await expect(client.resolve(record!, signal)).rejects.toMatchObject({ reason: 'stored' });
  await expect(client.purchase(closed.quote, signal)).rejects.toMatchObject({ reason: 'existing' });
  faults.once(QUOTE, { change: 'quoteId', to: closed.quote.quoteId });
  await expect(buy()).rejects.toMatchObject({ reason: 'quote' });

  expect((await buy()).record.operationKey).not.toBe(closed.operationKey);
  expect(stored.get(`${keys()[0]}_history_${closed.operationKey}`)).toBe(JSON.stringify(closed));
  expect(sent(BUY)).toHaveLength(2);
});

test('the resolution of a purchase that did arrive brings its receipt', async () => {
  const { client, buy, faults } = await owner();
  faults.once(BUY, { lost: 'after' });
  await expect(buy()).rejects.toThrow();
  expect(await client.resolve((await client.readLocal())!, signal)).toMatchObject({ applied: true });
});

test('a quote that expires while it is written down is not sent', async () => {
  const { client, stored, sent } = await owner();
  const quote = await client.quote(PROFESSIONAL, signal);
  const now = vi.spyOn(Date, 'now');
  onTestFinished(() => now.mockRestore());
  const store = createMemoryStore(stored);
  setSecureStore({
    ...store,
    async write(...entry) {
      now.mockReturnValue(Date.parse(quote.expiresAt));
      await store.write(...entry);
    },
  });
  await expect(client.purchase(quote, signal)).rejects.toMatchObject({ reason: 'quote' });
  expect(await client.readLocal()).toMatchObject({ quote });
  expect(sent(BUY)).toEqual([]);
});

test('a damaged record blocks, and stays', async () => {
  const { client, buy, keys, stored } = await owner();
  const { record } = await buy();
  const text = JSON.stringify({
    ...record,
    closed: { terminalId: PROFESSIONAL, finalizedAt: record.quote.createdAt },
  });
  stored.set(keys()[0]!, text);
  await expect(buy(planId('flagship'))).rejects.toMatchObject({ reason: 'stored' });
  await expect(client.recover(signal)).rejects.toMatchObject({ reason: 'stored' });
  expect(stored.get(keys()[0]!)).toBe(text);
});

test('an open order for the App Store blocks diamonds until it is closed', async () => {
  const { buy, world, token } = await owner();
  await appStoreClient(world, token).purchase(signal);
  await expect(buy()).rejects.toMatchObject({ reason: 'legacy' });
  world.payments.sales.find(({ order }) => order.subjectId === PROFESSIONAL)!.order.status = 'closed';
  expect(await buy()).toMatchObject({ applied: true });
});

test('a second client is refused while the first works, and an answer for a page that is gone is dropped', async () => {
  const { client, world, token, faults } = await owner();
  let isCurrent = true;
  const answer = faults.hold('GET /auth/me');
  const first = diamondClient(world, token, { current: () => isCurrent }).quote(PROFESSIONAL, signal);
  await expect(client.readWallet(signal)).rejects.toMatchObject({ reason: 'existing' });
  isCurrent = false;
  answer();
  await expect(first).rejects.toThrow();
  expect(world.planPurchases.quotes).toEqual([]);
  expect(await client.readWallet(signal)).toMatchObject({ userId: world.accounts.lin.id });
});

test('the flags open nothing without the real wallet', async () => {
  const { world, token, sent } = await owner();
  const client = diamondClient(world, token, { policy: communityPlanDiamondFlags });
  setOpenPaths('all');
  await expect(client.quote(PROFESSIONAL, signal)).rejects.toMatchObject({ reason: 'unavailable' });
  setOpenPaths([], IOS_RELEASE);
  await expect(client.recover(signal)).rejects.toMatchObject({ reason: 'unavailable' });
  expect(sent('POST')).toEqual([]);
});

test('a purchase survives a crash anywhere', () =>
  surviveCrashes({
    async write({ sandbox, token }) {
      const client = (await import('../../testing/planBuyer')).diamondClient(sandbox.world, token);
      await client.purchase(await client.quote(PROFESSIONAL, signal), signal);
    },
    async restart({ sandbox, token }) {
      const { record } = await (
        await import('../../testing/planBuyer')
      )
        .diamondClient(sandbox.world, token)
        .recover(signal);
      if (!record) return 'nothing';
      return record.receipt ? 'done' : 'pending';
    },
    effects: ({ world }) => world.planPurchases.receipts.length,
  }));

const { world } = createSandbox();
const scope = planScope(world, '');
const offered = quotePlan(world, scope.accountId, world.communities.reading, PLANS[2]!);
const paid = buyPlan(world, world.communities.reading, PLANS[2]!, offered, 'key');
const pending = {
  version: 1,
  api: '',
  quote: validatePlanDiamondQuote(offered, scope),
  operationKey: 'key',
} as const;
const resolved = {
  ...paid,
  protocol: 'community-plan-diamond-v1',
  terminalId: paid.id,
  finalizedAt: paid.paidAt,
};

test('a quote holds from a minute before its making until just before its end', () => {
  const at = (now: number) => () => validatePlanDiamondQuote(offered, scope, PROFESSIONAL.toUpperCase(), now);
  const [from, to] = [Date.parse(offered.createdAt) - 60_000, Date.parse(offered.expiresAt)];
  for (const now of [from, to - 1]) expect(at(now)()).toEqual(offered);
  for (const now of [from - 1, to]) expect(at(now)).toThrow('报价已过期或发生变化');
});

test.each([
  { term: { ...paid.term, startsAt: new Date(Date.parse(paid.paidAt) + 1).toISOString() } },
  { term: { ...paid.term, orderId: paid.id } },
  { operationKey: 'KEY' },
  { diamondAmount: 3000 },
])('a receipt is refused, case %#', (change) => {
  expect(() => validatePlanDiamondReceipt({ ...paid, ...change }, pending)).toThrow('原购买结果尚未确认');
});

testReader('a plan quote', (reply) => validatePlanDiamondQuote(reply, scope), offered, {
  ...offered,
  currentTermOrderId: null,
});
testReader('a plan receipt', (reply) => validatePlanDiamondReceipt(reply, pending), paid);
testReader('a resolution', (reply) => validatePlanDiamondResolution(reply, pending), {
  ...resolved,
  outcome: 'key_closed',
  receipt: null,
});
