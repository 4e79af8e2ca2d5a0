import { expect, test, vi } from 'vitest';

import { createSandbox } from '../../../../sandbox/sandbox';
import { securePaymentStorage } from '../../../core/session/sessionStorage';
import { surviveCrashes } from '../../../core/testing/crashes';
import { connectSandbox } from '../../../core/testing/sandbox';
import { watchSessionExpiry } from '../../../core/testing/watchSessionExpiry';
import { setOpenPaths } from '../../../platform/shutPaths.web';
import { pendingPurchaseKey } from '../provider/pendingStorage';
import { openCheckout } from '../../testing/openCheckout';
import { openApplePurchaseV2 } from './openApplePurchaseV2';

const STANDING = '原交易暂不能确认，记录已保留，请查询原交易';
const POSTED = '原交易已核验，请以账户余额和流水为准';
const REVERSED = '原交易已撤销，记录已保留';
const CREATE = 'POST /me/apple-purchases';
const CONFIRM = 'POST /me/apple-purchases/confirm-apple';
const ORIGINAL = 'GET /me/apple-purchases/{id}';

async function setUp() {
  const sandbox = connectSandbox();
  const { appStore, accounts, diamonds } = sandbox.world;
  const before = diamonds.of(accounts.lin.id).availableDiamonds;
  const checkout = await openCheckout(accounts.lin.id, await sandbox.signIn());
  return {
    ...sandbox,
    ...checkout,
    appStore,
    state: checkout.flow.getSnapshot,
    credited: () => diamonds.of(accounts.lin.id).availableDiamonds - before,
    async pay() {
      appStore.next = ['buy'];
      await checkout.buy();
      return appStore.charges.at(-1)!.transaction;
    },
  };
}
type Scene = Awaited<ReturnType<typeof setUp>>;

test.each([
  ['Production', 420, POSTED],
  ['Sandbox', 0, '测试交易已核验，不增加正式余额'],
] as const)(
  'a transaction from %s that comes twice is confirmed once',
  async (environment, diamonds, message) => {
    const { flow, appStore, pay, state, credited, sent } = await setUp();
    appStore.environment = environment;
    const paid = await pay();
    expect(state().pending?.phase).toBe('submitted');
    const finished = { handled: true, finished: true };
    expect(await Promise.all([flow.handleNative(paid), flow.handleNative(paid)])).toEqual([
      finished,
      finished,
    ]);
    expect(state()).toMatchObject({ pending: null, busy: false, message });
    expect([credited(), sent(CONFIRM).length, appStore.charges[0]?.finished]).toEqual([diamonds, 1, true]);
  },
);

test.each<[string, (scene: Scene) => unknown, string]>([
  ['the store is disconnected', ({ owner }) => (owner.connected = false), STANDING],
  [
    'sales have stopped',
    ({ world }) => (world.applePurchases.permissions.canCreateNewPurchase = false),
    STANDING,
  ],
  [
    'an older record is stored',
    ({ owner }) => securePaymentStorage.write(pendingPurchaseKey(owner.userId), '{'),
    STANDING,
  ],
  ['the store asks another price', ({ appStore }) => (appStore.products[0]!.price = 6.001), STANDING],
  [
    'the price reads otherwise',
    ({ appStore }) => (appStore.products[0]!.displayPrice = 'CN¥6'),
    '充值商品或价格已变化，请核对最新信息后重新选择；本次未发起购买。',
  ],
])('nothing is written or sent when %s', async (_, change, message) => {
  const scene = await setUp();
  await change(scene);
  await scene.buy();
  expect(scene.state()).toMatchObject({ pending: null, message });
  expect([scene.sent(CREATE), scene.appStore.sheets]).toEqual([[], []]);
});

test('a double tap opens one sheet, and a cancelled checkout blocks the next', async () => {
  const { flow, buy, appStore, state, sent } = await setUp();
  appStore.next = ['cancel'];
  await Promise.all([buy(), buy()]);
  await flow.recover();
  expect(state().message).toBe('暂未查询到这笔交易的 Apple 记录，原请求已保留，请稍后查询，勿重复付款。');
  await buy();
  expect([state().message, sent(CREATE).length, appStore.sheets.length]).toEqual([STANDING, 1, 1]);
});

test('a damaged record blocks, and stays as it is', async () => {
  const { flow, buy, owner, state, sent } = await setUp();
  const key = `zentrova_apple_checkout_v2_api_zentrova_example_${owner.userId}`;
  await securePaymentStorage.write(key, '{"version":2');
  await buy();
  await flow.recover();
  expect([state().message, sent(CREATE), await securePaymentStorage.read(key)]).toEqual([
    STANDING,
    [],
    '{"version":2',
  ]);
});

test.each<[string, (scene: Scene) => void, object, string]>([
  ['another transaction is posted', () => {}, { transactionId: '7' }, STANDING],
  ['it is for another product', () => {}, { productId: 'com.zentrova.other' }, STANDING],
  ['the store has revoked it', () => {}, { revocationDateIOS: 0 }, REVERSED],
  [
    'the reply is about another member',
    ({ faults }) => faults.once(CONFIRM, { change: 'ownerUserId', to: crypto.randomUUID() }),
    {},
    STANDING,
  ],
  [
    'the receipt names another amount',
    ({ faults }) => faults.once(CONFIRM, { change: 'creditReceipt.diamondAmount', to: 1 }),
    {},
    STANDING,
  ],
  [
    'the policy fails',
    ({ faults }) => faults.once('GET /me/apple-purchases/policy', { refuse: 503 }),
    {},
    '',
  ],
])('a transaction stays unfinished when %s', async (_, disturb, change, message) => {
  const scene = await setUp();
  const paid = await scene.pay();
  disturb(scene);
  expect(await scene.flow.handleNative({ ...paid, ...change })).toEqual({ handled: true, finished: false });
  expect(scene.state()).toMatchObject({ pending: { phase: 'submitted' }, lastCompleted: null, message });
  expect(scene.appStore.charges[0]?.finished).toBe(false);
});

test.each(['revoked', 'disposed'])(
  'a transaction stays unfinished when %s during its confirmation',
  async (how) => {
    const { flow, pay, faults, sent, appStore, state } = await setUp();
    const paid = await pay();
    const answer = faults.hold(CONFIRM);
    const settling = [flow.handleNative(paid)];
    await vi.waitUntil(() => sent(CONFIRM).length);
    if (how === 'revoked') settling.push(flow.handleNative({ ...paid, revoked: true }));
    else flow.dispose();
    answer();
    await Promise.all(settling);
    flow.activate();
    expect(appStore.charges[0]?.finished).toBe(false);
    expect(state()).toMatchObject({ busy: false, message: how === 'revoked' ? REVERSED : '' });
  },
);

test("a lookup that a settlement has overtaken doesn't bring the record back", async () => {
  const { flow, pay, faults, sent, state } = await setUp();
  const paid = await pay();
  const answer = faults.hold(ORIGINAL);
  const refreshing = flow.refresh();
  await vi.waitUntil(() => sent(ORIGINAL).length);
  await flow.handleNative(paid);
  answer();
  await refreshing;
  expect(state()).toMatchObject({ pending: null, message: POSTED });
});

test("a transaction that the server doesn't know is the provider's, and there is nothing to recover", async () => {
  const { flow, state } = await setUp();
  const stray = { id: '1', productId: 'a.b', purchaseToken: 's', appAccountToken: crypto.randomUUID() };
  expect(await flow.handleNative(stray)).toEqual({ handled: false, finished: false });
  await flow.recover();
  expect(state().message).toBe('未查询到可恢复的原交易。');
});

test('a 401 ends the session, unless the token has changed meanwhile', async () => {
  const { flow, owner, faults } = await setUp();
  const expired = watchSessionExpiry();
  const { token } = owner;
  const policy = 'GET /me/apple-purchases/policy';
  faults.once(policy, { refuse: 401 });
  const stop = flow.subscribe(
    () => flow.getSnapshot().policy || queueMicrotask(() => (owner.token = 'newer')),
  );
  await flow.refresh();
  expect(expired).not.toHaveBeenCalled();

  stop();
  owner.token = token;
  faults.once(policy, { refuse: 401 });
  await flow.refresh();
  expect(expired).toHaveBeenCalledOnce();
});

test('a test purchase shows in the review status of a listed resource only', async () => {
  const { flow, world, appStore, pay } = await setUp();
  const read = (id = world.applePurchases.reviewResourceId) => flow.readReviewStatus(id, () => {});
  expect(await read()).toMatchObject({ outcome: 'unavailable' });
  appStore.environment = 'Sandbox';
  await flow.handleNative(await pay());
  expect(await read()).toMatchObject({ outcome: 'active' });
  await expect(read(crypto.randomUUID())).rejects.toThrow('测试资源状态暂不可用，请重新查询');
  const refreshing = flow.refresh();
  await expect(read()).rejects.toThrow('测试资源状态暂不可用，请重新查询');
  await refreshing;
});

test('the shipped build has no checkout', async () => {
  const { owner } = await setUp();
  setOpenPaths([]);
  expect(openApplePurchaseV2(() => owner)).toBeNull();
});

test('killed anywhere, nothing is charged twice and nothing is charged and lost', () => {
  const open = async (userId: string, token: string) =>
    (await import('../../testing/openCheckout')).openCheckout(userId, token);
  return surviveCrashes({
    sandbox() {
      const sandbox = createSandbox();
      sandbox.world.appStore.next = Array(3).fill('deliver after a restart');
      return sandbox;
    },
    async write({ account, token, sandbox }) {
      const { flow, buy } = await open(account.id, token);
      await buy();
      for (const { transaction } of sandbox.world.appStore.charges) await flow.handleNative(transaction);
    },
    async restart({ account, token, sandbox: { world } }) {
      const { flow } = await open(account.id, token);
      if (flow.getSnapshot().pending) await flow.recover();
      const { pending, policy, lastCompleted } = flow.getSnapshot();
      const credits = world.diamonds.of(account.id).ledger.filter(({ delta }) => delta === 420);
      if (policy)
        expect(world.appStore.charges.map(({ finished }) => finished)).toEqual(credits.map(() => true));
      return pending ? 'pending' : lastCompleted ? 'done' : 'nothing';
    },
    effects: ({ world }) => world.appStore.charges.length,
  });
}, 120_000);
