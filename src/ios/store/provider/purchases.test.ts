/*
 * Runs the purchase flows against a sandbox server and App Store, and checks the banner, the
 * record and the number of sheets, charges or requests. A shared setup signs an account in, may
 * store an unfinished purchase, and opens a buyer on it. The last test needs none of this and
 * tries the lock alone, with a number as its session.
 */
import { expect, test, vi } from 'vitest';

import { securePaymentStorage as storage } from '../../../core/session/sessionStorage';
import { pressDialogButton } from '../../../core/testing/pressDialogButton';
import { connectSandbox } from '../../../core/testing/sandbox';
import { openDialog } from '../../../platform/dialogs';
import type { PendingStorePurchase } from '../pendingPurchase';
import type { StorePurchaseRequest } from '../storePurchases';
import {
  beginCheckout,
  CONFIRM,
  id,
  idempotencyKey,
  olderServer,
  open,
  packId,
  sale,
} from '../../testing/olderPurchases';
import type { BuyerInputs } from './buyer';
import { continueOriginalCommunityPlan } from './communityPlans';
import { pendingPurchaseKey } from './pendingStorage';
import { prepareProductionCheckout } from './production/productionCheckout';
import { lookupProductionRequest, queryProductionOriginal } from './production/productionLookups';
import { createPurchaseLock } from './purchaseLock';
import { reconcileProductionTransaction } from './production/reconcileProductionTransaction';
import { retryPending } from './retryPending';

async function setUp(stored?: Partial<PendingStorePurchase>, more?: Partial<BuyerInputs>) {
  const server = olderServer();
  const sandbox = connectSandbox(server);
  const { accounts, appStore } = sandbox.world;
  const key = pendingPurchaseKey(accounts.lin.id);
  const record = {
    version: 3,
    ownerUserId: accounts.lin.id,
    ...sale,
    kind: 'diamond',
    platform: 'ios',
    productType: 'in-app',
  };
  // Stored before the buyer is opened, so that it can be taken up as unfinished. The caller's
  // fields come last and override the defaults.
  if (stored) await storage.write(key, JSON.stringify({ ...record, appleAccountToken: id, ...stored }));
  const buyer = await open({ account: accounts.lin, token: await sandbox.signIn() }, more);
  // Buys once and returns the transaction of the first charge, which the tests then hand to
  // reconciliation themselves.
  async function pay() {
    appStore.next = ['buy'];
    await beginCheckout(buyer);
    return appStore.charges[0]!.transaction;
  }
  return { ...sandbox, server, appStore, buyer, key, pay, shown: buyer.state.getSnapshot };
}

// The columns are the state on the phone, the status on the server, the banner, whether the record
// stays, and the sheets opened. Only the cancelled purchase opens a sheet. The other three may
// already be paid, so they are only looked up.
test.each([
  ['pending', 'pending', '原 App Store 交易仍待返回；不会再次发起扣款，请稍后继续核验', true, 0],
  ['unknown', 'succeeded', '已到账', false, 0],
  ['submitted', 'reversed', '原购买已撤销，请以刷新后的余额和流水为准', false, 0],
  ['cancelled', 'pending', '请在 App Store 系统窗口完成付款', true, 1],
] as const)(
  'diamonds left %s, and %s on the server, are retried',
  async (storeState, status, message, stays, sheets) => {
    const { buyer, server, shown, appStore, key } = await setUp({ storeState });
    server.state.status = status;
    await retryPending(buyer);
    expect([shown().message, !!(await storage.read(key)), appStore.sheets.length]).toEqual([
      message,
      stays,
      sheets,
    ]);
  },
);

// A failure to load products comes before any payment is asked for, so the record stays 'created'.
// Once the payment has been requested, a deferred one becomes 'pending', and any other failure
// becomes 'unknown' because the charge may have gone through.
test.each([
  ['request', { code: 'deferred-payment' }, 'pending'],
  ['request', {}, 'unknown'],
  ['products', {}, 'created'],
] as const)('a failure of %s with %j leaves the record %s', async (step, failure, storeState) => {
  const { buyer } = await setUp({ storeState: 'created' });
  buyer.store[step] = () => Promise.reject<never>(failure);
  // The very same object must come out, so the failure isn't wrapped on its way.
  await expect(retryPending(buyer)).rejects.toBe(failure);
  expect(buyer.current()?.storeState).toBe(storeState);
});

test('a declined plan is taken up again only as it was stored, and not at all in this build', async () => {
  const annualOriginal = { version: 1, planId: id, idempotencyKey: `ios-plan-${id}` } as const;
  const plan = {
    kind: 'commerce',
    targetScreen: 'resources',
    targetEntityId: 'c',
    productType: 'in-app',
  } as const;
  const annualAttempt = { ...annualOriginal, phase: 'app_cancelled_before_dispatch' } as const;
  const { buyer, appStore } = await setUp({ ...plan, storeState: 'cancelled', annualAttempt });
  const steps = { validateProduct() {}, onPrepared: vi.fn() };
  const request: StorePurchaseRequest = { ...sale, ...plan, ...steps, appleAccountToken: id, annualOriginal };
  // The empty check replaces the default one that refuses, which lets the test reach the steps
  // behind it.
  const resume = (change = {}) => continueOriginalCommunityPlan(buyer, { ...request, ...change }, () => {});
  // Both run together, because the purchase waits for the dialog and the dialog only opens once
  // the purchase is under way.
  const answering = (text: string) =>
    Promise.all([resume(), vi.waitUntil(openDialog).then(() => pressDialogButton(text))]);

  await expect(continueOriginalCommunityPlan(buyer, request)).rejects.toThrow('PURCHASE_UNAVAILABLE');
  // One changed field is enough for the request to no longer match the record.
  await expect(resume({ targetEntityId: 'other' })).rejects.toThrow('REQUIRES_RECOVERY');
  // The next attempt can only succeed if cancelling has put the record back to its cancelled
  // state.
  await expect(answering('取消')).rejects.toThrow('PURCHASE_CANCELLED');
  expect(steps.onPrepared).not.toHaveBeenCalled();
  await answering('继续购买');
  expect(buyer.current()).toMatchObject({ storeState: 'submitted', annualAttempt: { phase: 'submitted' } });
  // The phase is now 'submitted', so the record can't be taken up a second time, and the count of
  // sheets stays at one.
  await expect(resume()).rejects.toThrow('REQUIRES_RECOVERY');
  expect(appStore.sheets).toHaveLength(1);
});

test('a production transaction is finished only once the diamonds are posted', async () => {
  const { buyer, pay, faults, sent, shown, appStore } = await setUp();
  const paid = await pay();
  // The purchase just paid is still on record, and that blocks a new checkout.
  await expect(prepareProductionCheckout(buyer)).rejects.toThrow('IOS_PURCHASE_REQUIRES_RECOVERY');
  // Only the first confirmation is altered, so the same transaction can succeed on the next try.
  faults.once(CONFIRM, { change: 'creditStatus', to: 'pending' });
  expect(await reconcileProductionTransaction(buyer, paid)).toBe(false);
  expect(shown().message).toBe('原交易仍待服务端核验入账，记录已保留，请勿重复付款');
  expect(appStore.charges[0]?.finished).toBe(false);

  expect(await reconcileProductionTransaction(buyer, paid)).toBe(true);
  // Answered from the completed keys. That's why three calls send two confirmations and raise the
  // ledger revision once.
  expect(await reconcileProductionTransaction(buyer, paid)).toBe(true);
  expect(shown()).toMatchObject({ pending: null, iosLedgerRevision: 1, tone: 'success' });
  expect([sent(CONFIRM).length, appStore.charges[0]?.finished]).toEqual([2, true]);
});

test("a revoked transaction is never confirmed, and the server's reversal ends its record", async () => {
  const { buyer, pay, sent, shown, server } = await setUp();
  const paid = await pay();
  // This notes the transaction as revoked, so the query that follows still finds it but turns it
  // away before posting.
  await reconcileProductionTransaction(buyer, { ...paid, revocationReasonIOS: 'other' });
  await queryProductionOriginal(buyer);
  expect([sent(CONFIRM), shown().message]).toEqual([
    [],
    '原交易记录已保留，请继续查询核验；不会再次发起付款',
  ]);
  // Now the lookup itself reports the reversal, which removes the record without looking at the
  // store's transactions.
  Object.assign(server.state, { status: 'reversed', creditStatus: 'reversed' });
  await queryProductionOriginal(buyer);
  expect(shown()).toMatchObject({ pending: null, message: '原购买已撤销，请以刷新后的余额和流水为准' });
});

test('a purchase that is found by its request becomes the pending one', async () => {
  const { buyer } = await setUp();
  // The request carries no purchase id, so the id in the result must have come from the server.
  const request = { version: 1, ownerUserId: buyer.userId, packId, idempotencyKey } as const;
  expect(await lookupProductionRequest(buyer, request)).toMatchObject({ id });
  expect(buyer.current()).toMatchObject({ recordId: id, storeState: 'submitted' });
});

test('without a policy, as in this build, production purchases are refused unsent', async () => {
  // With nothing to fetch a policy, the refresh gives null, and both flows stop there before any
  // request goes out.
  const { buyer, log } = await setUp(undefined, { fetchWalletPolicy: undefined });
  await expect(prepareProductionCheckout(buyer)).rejects.toThrow('IOS_PRODUCTION_NEW_PURCHASE_DISABLED');
  await expect(queryProductionOriginal(buyer)).rejects.toThrow('IOS_PRODUCTION_RECONCILIATION_DISABLED');
  expect(log).toEqual([]);
});

test('one operation runs at a time, until its session ends', async () => {
  let session = 1;
  // Each capture remembers the session number of its moment. The expectation throws once the
  // number changes, which is how a check fails.
  const run = createPurchaseLock(() => {
    const own = session;
    return () => expect(session).toBe(own);
  });
  const task = vi.fn(async () => {});
  // This task never settles, so it holds the lock until its session ends.
  void run(() => new Promise(() => {}));
  await expect(run(task)).rejects.toThrow('IOS_PURCHASE_OPERATION_IN_PROGRESS');
  // Returns quietly without running the task, so the single call counted at the end is the one
  // made in session 2.
  await run(task, true);
  session = 2;
  await run(task);
  expect(task).toHaveBeenCalledOnce();
});
