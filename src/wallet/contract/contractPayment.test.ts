/*
 * Tests the payment by contract from quote to settled order, with the sandbox as server, cashier
 * and phone. The record in storage is checked next to the result, because it is what keeps a
 * second order from being made. The last test cuts the process off at different moments and starts
 * it again.
 */
import { expect, test } from 'vitest';

import { createSandbox } from '../../../sandbox/sandbox';
import { securePaymentStorage } from '../../core/session/sessionStorage';
import { type Life, surviveCrashes } from '../../core/testing/crashes';
import { connectSandbox } from '../../core/testing/sandbox';
import { paymentStorageKey } from '../recharge/rechargeJournal';

async function open({ sandbox, account, token }: Life) {
  // Imported on the call instead of at the top, so that each life resolves these modules for
  // itself.
  const contract = (await import('./openSandboxContract')).openSandboxContract(token);
  const { cashier } = sandbox.world;
  const native = {
    inspect: async () => cashier.phone,
    // Opens the cashier's first order, whichever one is passed in, which is enough as long as a
    // test makes only one.
    open: async () => (await cashier.open(cashier.orders[0]!).answer).result,
  };
  const { openContractPayment } = await import('./openContractPayment');
  const payment = openContractPayment({ accountId: account.id, contract, native, isCurrent: () => true });
  // Fetches a fresh quote for 500 each time, even when a recorded payment will make start ignore
  // it.
  return { ...payment, buy: async () => payment.start(await contract.customQuote(500)) };
}

async function begin() {
  const sandbox = connectSandbox();
  const account = sandbox.world.accounts.lin;
  const payment = await open({ sandbox, account, token: await sandbox.signIn() });
  return { ...sandbox, payment, key: paymentStorageKey(account.id, 'android_domestic') };
}

test.each([
  ['status', 'closed', 'failed'],
  ['status', 'succeeded', 'pending'],
  ['ledgerStatus', 'credited', 'pending'],
])('an unpaid order whose %s turns %s is %s, and no second one is made', async (change, to, state) => {
  const { world, faults, payment, key } = await begin();
  world.cashier.next = ['cancel'];
  expect((await payment.buy()).state).toBe('pending');
  faults.once('GET /bench/contract/attempts/{id}', { change, to });
  // The second purchase finds the record of the first and settles that instead, through the
  // spoiled answer. Only 'closed' with nothing credited ends the order; the other two rows
  // contradict themselves or aren't complete, so they stay pending.
  expect((await payment.buy()).state).toBe(state);
  expect((await securePaymentStorage.read(key)) !== null).toBe(state === 'pending');
  expect(world.diamondContract.orders).toHaveLength(1);
});

test('the order of another attempt is neither written down nor paid', async () => {
  const { world, faults, payment, key } = await begin();
  faults.once('POST /bench/contract/attempts/{id}', { change: 'attemptId', to: 'another-attempt' });
  await expect(payment.buy()).rejects.toThrow('支付单或客户端能力不匹配，已停止');
  // The record was written before the order was asked for, and the refused answer didn't add its
  // order id.
  expect(await securePaymentStorage.read(key)).toContain('"orderId":null');
  expect(world.cashier.openings).toEqual([]);
});

test('a damaged record blocks and stays', async () => {
  const { payment, key } = await begin();
  await securePaymentStorage.write(key, '{"version":2}');
  await expect(payment.buy()).rejects.toThrow('待支付上下文无效，保留原记录并停止处理');
  expect(await securePaymentStorage.read(key)).toBe('{"version":2}');
});

test('killed anywhere, a payment by contract makes one order at most', () =>
  surviveCrashes({
    sandbox() {
      const sandbox = createSandbox();
      // Two successful payments are laid ready, so a mistaken second order would go through and be
      // counted.
      sandbox.world.cashier.next = ['pay', 'pay'];
      return sandbox;
    },
    write: async (life) => (await open(life)).buy(),
    async restart(life) {
      // A restore that fails leaves the outcome open, so it's treated as pending.
      const { state } = await (await open(life)).restore().catch(() => ({ state: 'pending' }));
      if (state === 'pending') return 'pending';
      // An idle restore may mean that nothing happened or that the record was already cleared, so
      // the balance decides: it starts at 7214 and exceeds that once the 500 is credited.
      return life.sandbox.world.diamonds.of(life.account.id).availableDiamonds > 7214 ? 'done' : 'nothing';
    },
    effects: ({ world }) => world.diamondContract.orders.length,
  }));
