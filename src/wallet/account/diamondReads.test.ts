/*
 * Tests the reading side of the diamond account: the checks on single replies, then the clients
 * that fetch them from a sandbox server. Faults are planted in the sandbox for one request at a
 * time, so a test can spoil a single answer and watch what the client does with it. The last test
 * swaps the server for a bare function, which lets it give replies that belong to somebody else.
 */
import { expect, test } from 'vitest';

import { apiRequest } from '../../core/api';
import { UserInputError } from '../../core/messages/inputErrors';
import { testReader } from '../../core/testing/replies';
import { connectSandbox } from '../../core/testing/sandbox';
import { createAndroidDiamondReadClient } from './createAndroidDiamondReadClient';
import { createWealthReadClient } from './createWealthReadClient';
import { androidDiamondLedgerLabel, readAndroidDiamondTransaction } from './diamondLedger';
import { readDiamondAccountBalance } from './diamondWallet';

/**
 * A valid reply with a negative balance, so that the accepted case covers the unusual one as well.
 */
const wallet = {
  userId: 'lin',
  availableDiamonds: -5,
  cumulativePurchased: 8000,
  cumulativeTipped: 0,
  accountRestricted: false,
};
const entry = {
  id: 'e1',
  type: 'tip',
  delta: 0,
  balanceAfter: -5,
  referenceType: 'post',
  referenceId: 'p1',
  createdAt: '2026-03-07T06:00:00.000Z',
};

testReader('the balance', (reply) => readDiamondAccountBalance(reply, 'lin'), wallet);
testReader('an entry of the ledger', readAndroidDiamondTransaction, entry);

// The wallet of 'lin' is refused when read for 'chen', with the same sentence as a malformed one.
test('a balance may be below zero, what was ever paid may not', () => {
  const incomplete = new UserInputError('余额信息暂不完整，请重新加载');
  expect(readDiamondAccountBalance(wallet, 'lin')).toEqual(wallet);
  expect(() => readDiamondAccountBalance(wallet, 'chen')).toThrow(incomplete);
  expect(() => readDiamondAccountBalance({ ...wallet, cumulativeTipped: -1 }, 'lin')).toThrow(incomplete);
  expect(androidDiamondLedgerLabel('constructor')).toBe('其他钻石变动');
});

/**
 * Signs in and opens a client whose callbacks work on `state`: a test flips `current` to make the
 * member leave and reads `expired` to count the reported session ends.
 */
async function member() {
  const { faults, log, world, signIn } = connectSandbox();
  const token = await signIn();
  const state = { current: true, expired: 0 };
  const scope = { accountId: world.accounts.lin.id, sessionId: 's', token, request: apiRequest };
  const client = createAndroidDiamondReadClient({
    ...scope,
    isCurrent: () => state.current,
    onSessionExpired: () => (state.expired += 1),
  });
  return { client, scope, state, faults, log };
}

const LEDGER = 'GET /me/diamonds/transactions/page';

test('reads balance, ledger and orders of the member', async () => {
  const { client } = await member();
  const { availableDiamonds } = await client.wallet();
  const ledger = await client.transactions(1, 10);
  // The first entry's balanceAfter has to equal the wallet's balance, which ties the two separate
  // reads together.
  expect(ledger).toMatchObject({ total: 13, items: { length: 10, 0: { balanceAfter: availableDiamonds } } });

  const orders = await client.orders(2, 5);
  // Page 2 of 5 holds the sixth to tenth of 12 orders, so it is still a full page.
  expect(orders).toMatchObject({ total: 12, page: 2, items: { length: 5 } });
  // The reply may be a bare list or a page; a bare list would leave no order here and the next
  // step would fail.
  const [order] = 'total' in orders ? orders.items : [];
  expect(await client.order(order!.id)).toEqual(order);
});

// The faults are laid on a page of ten out of 13 entries. The second spoils just the last of the
// ten, and the third claims a total of 9, fewer than the page itself holds.
test.each<[string, Parameters<Awaited<ReturnType<typeof member>>['faults']['once']>[1], string]>([
  ['of another page', { change: 'page', to: 2 }, '钻石明细暂不完整，请重新加载'],
  ['with an unknown entry', { change: 'items.9.type', to: 'gift' }, '钻石明细暂不完整，请重新加载'],
  ['with more entries than there are', { change: 'total', to: 9 }, '内容信息暂不完整，请重新加载'],
])('refuses a whole page of the ledger %s', async (_, fault, sentence) => {
  const { client, faults } = await member();
  faults.once(LEDGER, fault);
  await expect(client.transactions(1, 10)).rejects.toThrow(new UserInputError(sentence));
});

// A reply without a page number can't contradict the page that was asked for, so it passes and
// comes back with nothing added.
test('takes a bare list, and a page that says nothing of itself', async () => {
  const { client, faults } = await member();
  faults.once(LEDGER, { answer: JSON.stringify([entry]) });
  expect(await client.transactions(1, 10)).toEqual([entry]);
  faults.once(LEDGER, { answer: JSON.stringify({ items: [entry], total: 1 }) });
  expect(await client.transactions(1, 10)).toEqual({ items: [entry], total: 1 });
});

test('asks for nothing outside the limits, or for someone who has gone', async () => {
  const { client, scope, state, log } = await member();
  // Page sizes and page numbers are both tried just outside the limits: 51 entries, and page 0.
  // The methods are called without their client, so they mustn't depend on `this`.
  for (const read of [client.transactions, client.orders, client.withdrawals]) {
    await expect(read(1, 51)).rejects.toThrow('分页参数无效');
    await expect(read(0, 10)).rejects.toThrow('分页参数无效');
  }
  await expect(client.order('1')).rejects.toThrow('订单编号无效，请返回订单列表重新查看');
  await expect(client.transactions(1, 10, AbortSignal.abort())).rejects.toThrow('已取消钻石明细加载');
  // The client asks isCurrent at the time of a read, so this change reaches one that was opened
  // earlier.
  state.current = false;
  await expect(client.wallet()).rejects.toThrow('账号或页面已变化，请重新进入');
  // The empty log shows that the refusals above came before a request was sent.
  expect(log).toEqual([]);
  expect(() => createWealthReadClient({ ...scope, token: ' ' })).toThrow('账户读取上下文无效');
  // A colon separates the parts of a scope key such as wealth:lin:s, so an account id with one in
  // it is refused.
  expect(() => createWealthReadClient({ ...scope, accountId: 'a:b' })).toThrow('账户读取上下文无效');
});

test('reports an ended session, unless nobody waits for the answer any more', async () => {
  const { client, state, faults } = await member();
  faults.once('GET /me/diamonds', { refuse: 401 });
  await expect(client.wallet()).rejects.toMatchObject({ status: 401 });
  expect(state.expired).toBe(1);

  // The same refusal as before, but the reader leaves before it arrives: the read ends as
  // cancelled and the count of ended sessions stays at 1.
  faults.once('GET /me/diamonds', { refuse: 401 });
  const leaving = new AbortController();
  const late = client.wallet(leaving.signal);
  leaving.abort();
  await expect(late).rejects.toThrow('已取消钻石账户加载');
  expect(state.expired).toBe(1);
});

test("takes no one else's identity or withdrawals", async () => {
  // Read anew at each request, so one client can be handed a series of different replies.
  const reply = { value: undefined as unknown };
  const client = createWealthReadClient({
    accountId: 'lin',
    sessionId: 's',
    token: 't',
    request: async () => reply.value,
  });
  expect(client.scopeKey).toBe('wealth:lin:s');
  expect(await client.kyc()).toBeUndefined();
  // No identity at all is an acceptable answer, but no list of withdrawals is not.
  await expect(client.withdrawals(1, 10)).rejects.toThrow('提现记录归属不匹配');
  reply.value = { userId: 'chen' };
  await expect(client.kyc()).rejects.toThrow('认证主体归属不匹配');
  // One foreign row among the member's own is enough to refuse the whole list.
  reply.value = { items: [{ userId: 'lin' }, { userId: 'chen' }] };
  await expect(client.withdrawals(1, 10)).rejects.toThrow('提现记录归属不匹配');
  reply.value = [{ userId: 'lin' }];
  // An accepted list is passed on as the same object, not as a copy.
  expect(await client.withdrawals(1, 10)).toBe(reply.value);
});
