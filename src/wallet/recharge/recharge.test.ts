import { beforeEach, expect, test, vi } from 'vitest';

import type { Fault } from '../../../sandbox/faults';
import { connectSandbox } from '../../core/testing/sandbox';
import { watchSessionExpiry } from '../../core/testing/watchSessionExpiry';
import { connectWechat } from '../../core/testing/wechat';
import { createMemoryStore, setSecureStore, type StoredValues } from '../../platform/secureStore.node';
import { openRechargeClient, type MemberRecharge } from './openRechargeClient';
import type { RechargeSelection } from './rechargeCatalogue';
import { rechargeErrorMessage } from './rechargeErrorMessage';
import { domesticRechargeStorageKey } from './rechargeJournal';

let stored: StoredValues;
let sandbox: ReturnType<typeof connectSandbox>;
let selection: RechargeSelection;
let member: MemberRecharge;

beforeEach(async () => {
  stored = new Map();
  setSecureStore(createMemoryStore(stored));
  sandbox = connectSandbox();
  const { id, priceMinor, diamondAmount } = sandbox.world.diamonds.packs[1]!;
  selection = { packId: id, priceMinor, diamondAmount };
  member = {
    accountId: sandbox.world.accounts.lin.id,
    token: await sandbox.signIn(),
    native: connectWechat(),
    isCurrent: () => true,
    canTransact: () => true,
  };
});

const journalKey = () => domesticRechargeStorageKey(member.accountId);
const balance = () => sandbox.world.diamonds.of(member.accountId).availableDiamonds;

test.each<[string, RechargeSelection | null]>([
  ['by pack', null],
  ['by amount', { packId: '', priceMinor: 2500, diamondAmount: 2500, amountMinor: 2500 }],
])('diamonds bought %s are there when the ledger has them', async (_, custom) => {
  const { cashier, diamonds } = sandbox.world;
  const wish = custom ? { ...custom, packId: diamonds.options.custom.packId } : selection;
  const before = balance();
  cashier.next = ['pay'];
  const client = openRechargeClient(member);
  expect(await client.start(wish)).toMatchObject({ state: 'credited', orderId: diamonds.purchases[0]?.id });
  expect(balance()).toBe(before + wish.diamondAmount);
  expect(stored.has(journalKey())).toBe(false);
  expect(await client.restore()).toEqual({ state: 'idle', orderId: null });
});

const UNKNOWN = '暂时无法确认处理结果，请刷新原记录查看，先不要重复提交或付款';

test.each<[route: string, fault: Fault, reason: string | undefined, goesOn: boolean]>([
  ['POST /me/diamonds/purchases', { lost: 'before' }, 'purchase_missing', false],
  ['POST /me/diamonds/purchases', { lost: 'after' }, 'lookup_unavailable', true],
  ['POST /orders', { lost: 'before' }, 'order_not_found', false],
  ['POST /orders', { lost: 'after' }, 'payment_not_found', false],
  ['POST /payment-orders', { lost: 'before' }, 'payment_not_found', false],
  ['POST /payment-orders', { lost: 'after' }, undefined, true],
  ['POST /payment-orders/{id}/attempts', { lost: 'before' }, undefined, true],
  ['POST /payment-orders/{id}/attempts', { lost: 'after' }, undefined, true],
])('%s, %j: nothing is created twice', async (route, fault, pendingReason, goesOn) => {
  const { cashier, diamonds, payments } = sandbox.world;
  sandbox.faults.once(route, fault);
  const client = openRechargeClient(member);
  const failure: unknown = await client.start(selection).catch((error: unknown) => error);
  expect(rechargeErrorMessage(failure)).toBe(UNKNOWN);

  const posted = sandbox.sent('POST').length;
  expect(await client.restore()).toMatchObject({ state: 'pending' });
  const found = await client.start({ ...selection, priceMinor: 5000, diamondAmount: 5000 });
  expect([found.state, found.pendingReason]).toEqual(['pending', pendingReason]);
  expect(sandbox.sent('POST')).toHaveLength(posted);

  cashier.next = ['pay'];
  expect((await client.resume()).state).toBe(goesOn ? 'credited' : 'pending');
  expect(cashier.payments).toBe(goesOn ? 1 : 0);
  expect(diamonds.purchases.length).toBeLessThanOrEqual(1);
  expect(payments.sales.length).toBeLessThanOrEqual(1);
});

test.each([
  [429, '操作太频繁，请稍等片刻再试'],
  [403, '未获得授权，请联系管理员或社群主'],
  [409, '这次充值未能开始，没有产生付款；请刷新充值目录，重新选择金额后再试。'],
])('a purchase refused with %i leaves no record, and can be tried again', async (refuse, sentence) => {
  const client = openRechargeClient(member);
  sandbox.faults.once('POST /me/diamonds/purchases', { refuse });
  const failure: unknown = await client.start(selection).catch((error: unknown) => error);
  expect([rechargeErrorMessage(failure), stored.has(journalKey())]).toEqual([sentence, false]);
  sandbox.world.cashier.next = ['pay'];
  expect(await client.start(selection)).toMatchObject({ state: 'credited' });
});

test.each([
  ['POST /orders', 'has stayed', '操作太频繁，请稍等片刻再试'],
  ['POST /payment-orders', 'had left', UNKNOWN],
])('a refused %s is asked for again with its key by a member who %s', async (route, when, sentence) => {
  const { cashier, diamonds, payments } = sandbox.world;
  sandbox.faults.once(route, { refuse: 429 });
  const isCurrent = () => when === 'has stayed' || !sandbox.sent(route).length;
  const first = openRechargeClient({ ...member, isCurrent }).start(selection);
  expect(rechargeErrorMessage(await first.catch((error: unknown) => error))).toBe(sentence);

  cashier.next = ['pay'];
  expect(await openRechargeClient(member).resume()).toMatchObject({ state: 'credited' });
  expect([diamonds.purchases.length, payments.sales.length, cashier.payments]).toEqual([1, 1, 1]);
  expect(new Set(sandbox.sent(route).map(({ key }) => key)).size).toBe(1);
});

test.each(['purchase', 'business', 'payment'])(
  'a recharge goes on though the app left while the phone wrote down that the %s step begins',
  async (step) => {
    const store = createMemoryStore(stored);
    let isAway = false;
    const write: typeof store.write = async (key, text) => {
      await store.write(key, text);
      isAway ||= text.includes(`"step":"${step}"`);
    };
    setSecureStore({ ...store, write });
    const client = openRechargeClient({ ...member, canTransact: () => !isAway });
    await expect(client.start(selection)).rejects.toThrow('微信充值暂不可用');

    setSecureStore(store);
    const { cashier, diamonds } = sandbox.world;
    cashier.next = ['pay'];
    const again = openRechargeClient(member);
    if ((await again.resume()).state === 'idle') await again.start(selection);
    expect([cashier.payments, diamonds.purchases.length]).toEqual([1, 1]);
  },
);

test('cancelled in WeChat, the same payment order can be paid later', async () => {
  const { cashier } = sandbox.world;
  cashier.next = ['cancel', 'refuse', 'pay'];
  const client = openRechargeClient(member);
  expect(await client.start(selection)).toMatchObject({ state: 'pending' });
  await expect(client.resume()).rejects.toThrow('WeChat refused');
  expect(await client.resume()).toMatchObject({ state: 'credited' });
  expect(cashier.orders).toMatchObject([{ state: 'paid', openings: 3 }]);
  const keys = sandbox.sent('POST /payment-orders/{id}/attempts').map(({ key }) => key);
  expect([keys.length, new Set(keys).size]).toEqual([3, 1]);
});

test('a closed payment order frees the member for another recharge', async () => {
  const { cashier } = sandbox.world;
  cashier.next = ['cancel', 'pay'];
  const client = openRechargeClient(member);
  await client.start(selection);
  expect(await client.close()).toMatchObject({ state: 'failed' });
  cashier.pay(cashier.orders[0]!);
  expect([cashier.payments, cashier.refusedPayments]).toEqual([0, 1]);
  expect(await client.start(selection)).toMatchObject({ state: 'credited' });
  // No two orders share a key, within a recharge or across them, and each question to WeChat has its own.
  const keys = sandbox.sent('POST').map(({ key }) => key);
  expect(sandbox.sent('POST /payment-orders')).toHaveLength(2);
  expect(keys).toEqual([...new Set(keys)]);
});

test('closing an order that was paid after all credits it', async () => {
  const { cashier } = sandbox.world;
  cashier.next = ['cancel'];
  cashier.notifies = false;
  const client = openRechargeClient(member);
  await client.start(selection);
  cashier.pay(cashier.orders[0]!);
  expect(await client.restore()).toMatchObject({ state: 'pending' });
  expect(await client.close()).toMatchObject({ state: 'credited' });
});

test('the server is made to ask WeChat, and a lost question is asked again with its key', async () => {
  const { cashier } = sandbox.world;
  cashier.notifies = false;
  cashier.next = ['pay', 'pay'];
  sandbox.faults.once('POST /payment-orders/{id}/query', { lost: 'before' });
  const client = openRechargeClient(member);
  await expect(client.start(selection)).rejects.toThrow();
  expect(await client.resume()).toMatchObject({ state: 'credited' });
  const keys = sandbox.sent('POST /payment-orders/{id}/query').map(({ key }) => key);
  expect([keys.length, new Set(keys).size]).toEqual([2, 1]);
  expect([cashier.payments, cashier.refusedPayments]).toEqual([1, 1]);
});

test('a question that was answered is not asked again with its key, which would repeat the answer', async () => {
  const { cashier } = sandbox.world;
  cashier.next = ['cancel', 'cancel'];
  const client = openRechargeClient(member);
  await client.start(selection);
  await client.resume();
  const keys = sandbox.sent('POST /payment-orders/{id}/query').map(({ key }) => key);
  expect([keys.length, new Set(keys).size]).toEqual([2, 2]);
});

const STRANGER = '0c5ce0a5-5a5f-4c12-9d39-3f1f5a0f8d21';
const OTHER_ORDER = '业务订单或官方收款主体不匹配';

test.each<[route: string, change: string, to: unknown, sentence: string, payments: number]>([
  ['POST /orders', 'order.payee.type', 'merchant', OTHER_ORDER, 0],
  ['POST /orders', 'order.buyerUserId', STRANGER, OTHER_ORDER, 0],
  ['POST /orders', 'order.id', STRANGER, OTHER_ORDER, 0],
  ['POST /orders', 'order.money.paidMinor', 1, OTHER_ORDER, 0],
  ['GET /me/diamonds', 'userId', STRANGER, '钻石余额账户不匹配', 1],
])(
  '%s with a foreign %s stops the recharge and keeps its record',
  async (route, change, to, sentence, payments) => {
    const { cashier } = sandbox.world;
    cashier.next = ['pay'];
    sandbox.faults.once(route, { change, to });
    await expect(openRechargeClient(member).start(selection)).rejects.toThrow(sentence);
    expect([cashier.payments, stored.has(journalKey())]).toEqual([payments, true]);
  },
);

test.each(['POST /orders', 'GET /me/diamonds/purchases/recovery', 'GET /orders/mine/recovery'])(
  'a 401 of %s leads to sign-in and keeps the record',
  async (route) => {
    const expired = watchSessionExpiry();
    const client = openRechargeClient(member);
    sandbox.faults.once(route, { refuse: 401 });
    // Only a lost reply makes the app look for the original.
    sandbox.faults.once(route.includes('purchases') ? 'POST /me/diamonds/purchases' : 'POST /orders', {
      lost: 'after',
    });
    await expect(client.start(selection)).rejects.toThrow();
    if (route.startsWith('GET')) await expect(client.restore()).rejects.toThrow();
    expect([expired.mock.calls.length, stored.has(journalKey())]).toEqual([1, true]);
  },
);

test('a 401 that comes after the member has left is not taken for that of the next session', async () => {
  const expired = watchSessionExpiry();
  sandbox.faults.once('POST /orders', { refuse: 401 });
  const isCurrent = () => !sandbox.sent('POST /orders').length;
  await expect(openRechargeClient({ ...member, isCurrent }).start(selection)).rejects.toThrow('账号已切换');
  expect(expired).not.toHaveBeenCalled();
});

test.each([
  ['not there yet', 'items', []],
  ['for another amount', 'items.0.delta', 1],
  ['for another purchase', 'items.0.referenceId', 'other'],
])('a credit that is %s keeps the record', async (_, change, to) => {
  sandbox.world.cashier.next = ['pay'];
  sandbox.faults.once('GET /me/diamonds/transactions/page', { change, to });
  const client = openRechargeClient(member);
  expect(await client.start(selection)).toMatchObject({ state: 'pending' });
  expect(await client.restore()).toMatchObject({ state: 'credited' });
});

test('a refunded recharge stays on record; a reversed one goes', async () => {
  const { cashier, diamonds, payments } = sandbox.world;
  cashier.next = ['cancel'];
  const client = openRechargeClient(member);
  await client.start(selection);
  payments.sales[0]!.payment!.status = 'refunded';
  const refunded = { state: 'pending', afterSalesState: 'refunded' };
  expect(await client.start(selection)).toMatchObject(refunded);
  expect(await client.resume()).toMatchObject(refunded);
  expect(cashier.orders).toMatchObject([{ openings: 1 }]);

  diamonds.purchases[0]!.status = 'reversed';
  expect(await client.restore()).toMatchObject({ state: 'failed', afterSalesState: 'reversed' });
  expect(stored.has(journalKey())).toBe(false);
});

test('one operation at a time for an account, whichever client asks', async () => {
  sandbox.world.cashier.next = ['pay'];
  const first = openRechargeClient(member).start(selection);
  const second = openRechargeClient(member).start(selection);
  await expect(second).rejects.toThrow('原充值单正在处理中，请勿重复操作');
  expect(await first).toMatchObject({ state: 'credited' });
});

test.each([
  'POST /me/diamonds/purchases',
  'POST /orders',
  'POST /payment-orders',
  'POST /payment-orders/{id}/attempts',
])('whoever leaves the page during %s finds the recharge again, and can pay it', async (route) => {
  let current = true;
  const answer = sandbox.faults.hold(route);
  const left = openRechargeClient({ ...member, isCurrent: () => current }).start(selection);
  await vi.waitFor(() => expect(sandbox.sent(route)).toHaveLength(1));
  current = false;
  answer();
  await expect(left).rejects.toThrow('账号已切换，原充值记录保留在原账号下');

  sandbox.world.cashier.next = ['pay'];
  expect(await openRechargeClient(member).resume()).toMatchObject({ state: 'credited' });
});

test.each(['POST /me/diamonds/purchases', 'POST /orders', 'POST /payment-orders/{id}/attempts'])(
  'nothing follows %s while the app is away, where the phone soon ends it; afterwards it goes on',
  async (last) => {
    let isBack = false;
    const canTransact = () => isBack || !sandbox.sent(last).length;
    const store = createMemoryStore(stored);
    let writesAway = 0;
    async function write(key: string, text: string): Promise<void> {
      if (!canTransact() && ++writesAway > 1) throw new Error('ended');
      await store.write(key, text);
    }
    setSecureStore({ ...store, write });
    const client = openRechargeClient({ ...member, canTransact });
    const { cashier } = sandbox.world;
    cashier.next = ['pay'];
    await expect(client.start(selection)).rejects.toThrow('微信充值暂不可用');
    expect([sandbox.sent('POST').at(-1)?.route, cashier.openings]).toEqual([last, []]);

    isBack = true;
    expect(await client.resume()).toMatchObject({ state: 'credited' });
  },
);

test.each<[string, () => void, string]>([
  [
    'without WeChat',
    () => (sandbox.world.cashier.phone.installed = false),
    '未安装微信，请先安装微信，再返回原订单继续支付。',
  ],
  [
    'with an old WeChat',
    () => (sandbox.world.cashier.phone.paymentSupported = false),
    '当前微信版本不支持此支付方式，请更新微信后再试。',
  ],
  [
    'in a build without WeChat payments',
    () => (member.native = undefined),
    '微信充值暂不可用，请稍后查看；你仍可查看余额和收支明细。',
  ],
  [
    'in the background',
    () => (member.canTransact = () => false),
    '微信充值暂不可用，请稍后查看；你仍可查看余额和收支明细。',
  ],
  [
    'that loses the foreground while its price is checked',
    () => (member.canTransact = () => !sandbox.sent('GET /diamond-packs/android').length),
    '微信充值暂不可用，请稍后查看；你仍可查看余额和收支明细。',
  ],
  [
    'at an old price',
    () => (sandbox.world.diamonds.packs[1]!.priceMinor = 2900),
    '充值价格已更新，请重新选择金额并确认。',
  ],
])('a recharge %s leaves no record and sends nothing', async (_, change, sentence) => {
  change();
  const client = openRechargeClient(member);
  expect(rechargeErrorMessage(await client.start(selection).catch((error: unknown) => error))).toBe(sentence);
  expect([stored.has(journalKey()), sandbox.sent('POST')]).toEqual([false, []]);
});
