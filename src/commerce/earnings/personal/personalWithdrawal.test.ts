import { expect, test } from 'vitest';

import { payeeOf } from '../../../../sandbox/world/payees';
import { API_URL } from '../../../core/api';
import { textDigest } from '../../../core/journal/fingerprints';
import { saveAccessToken, securePaymentStorage } from '../../../core/session/sessionStorage';
import { type Life, surviveCrashes } from '../../../core/testing/crashes';
import { connectSandbox } from '../../../core/testing/sandbox';
import { unguardedRequest } from '../../../core/testing/unguardedRequest';
import { watchSessionExpiry } from '../../../core/testing/watchSessionExpiry';
import { openEarnings } from '../openEarnings';

const { signal } = new AbortController();
const CREATE = 'POST /me/personal-withdrawals';
const HELD = '已有原申请，请先核对原申请，勿重复申请';

async function open() {
  const sandbox = connectSandbox();
  const accountId = sandbox.world.accounts.lin.id;
  const token = await sandbox.signIn();
  const { client, createPersonal } = openEarnings(accountId, token);
  const scope = { accountId, apiUrl: API_URL, environment: 'production', channel: 'domestic_wechat' };
  const key = `ztv.personal.withdrawal.v1.${textDigest(JSON.stringify(scope))}`;
  return { ...sandbox, token, client, createPersonal, scope, key, application: createPersonal(() => true) };
}
type Scene = Awaited<ReturnType<typeof open>>;

test('an application survives a crash anywhere', () => {
  const reopen = async ({ account, token }: Life) =>
    (await import('../openEarnings')).openEarnings(account.id, token).createPersonal(() => true);
  return surviveCrashes({
    write: async (life) => (await reopen(life)).submit(15_000, true, signal),
    async restart(life) {
      const { journal, record } = await (await reopen(life)).load(signal);
      return record ? 'done' : journal ? 'pending' : 'nothing';
    },
    effects: ({ world }) =>
      world.withdrawals.personal.filter(({ amountMinor }) => amountMinor === 15_000).length,
  });
});

test('a lost reply is found by its key, and the record goes only when the withdrawal has ended', async () => {
  const { application, client, faults, world, sent, key } = await open();
  const before = await client.summary();
  faults.once(CREATE, { lost: 'after' });
  await expect(application.submit(15_000, true, signal)).rejects.toThrow();
  const record = await application.retryOriginal(true, signal);
  expect(JSON.parse((await securePaymentStorage.read(key))!)).toMatchObject({ withdrawalId: record.id });
  expect((await client.summary()).withdrawableMinor).toBe(before.withdrawableMinor! - 15_000);

  world.later.decide('personal withdrawal review');
  await expect(application.completeOriginal(true, signal)).rejects.toThrow('原申请尚未结束，请继续查原单');
  await expect(application.submit(15_000, true, signal)).rejects.toThrow(HELD);
  world.later.decide('personal withdrawal transfer');
  await application.completeOriginal(true, signal);
  await application.submit(10_000, true, signal);
  expect(new Set(sent(CREATE).map((request) => request.key)).size).toBe(2);
  expect((await client.summary()).withdrawnMinor).toBe(before.withdrawnMinor! + 15_000);
});

test.each<[string, number, number, (scene: Scene) => void]>([
  ['lost on the way', 15_000, 1, ({ faults }) => faults.once(CREATE, { lost: 'before' })],
  ['refused', 15_000, 1, ({ faults }) => faults.once(CREATE, { refuse: 409 })],
  [
    'kept back by the guard',
    25_000,
    0,
    ({ faults }) =>
      faults.once('GET /me/personal-withdrawals/capabilities', { change: 'maximumMinor', to: 30_000 }),
  ],
])(
  'an application that is %s stays pending and is never sent again',
  async (_, amountMinor, requests, prepare) => {
    const scene = await open();
    prepare(scene);
    await expect(scene.application.submit(amountMinor, true, signal)).rejects.toThrow();
    expect(await scene.application.load(signal)).toMatchObject({
      journal: { amountMinor, withdrawalId: null },
      record: null,
    });
    await expect(scene.application.submit(15_000, true, signal)).rejects.toThrow(HELD);
    expect(scene.sent(CREATE)).toHaveLength(requests);
  },
);

test('a withdrawal of another amount is never taken for the original', async () => {
  const { application, faults, world } = await open();
  faults.once(CREATE, { change: 'amountMinor', to: 15_001 });
  await expect(application.submit(15_000, true, signal)).rejects.toThrow(
    '原申请回包不匹配，保留原申请等待核对',
  );
  world.withdrawals.personal[0]!.amountMinor = 15_001;
  await expect(application.load(signal)).rejects.toThrow('原申请回包不匹配，保留原申请等待核对');
});

const UNAVAILABLE = '当前个人提现申请不可用，请核对认证、余额及开放状态';
test.each<[string, number, (scene: Scene) => unknown]>([
  ['申请金额不在当前可用范围内', 20_001, () => {}],
  ['申请金额不在当前可用范围内', 9999, () => {}],
  [
    '申请金额不在当前可用范围内',
    15_000,
    ({ faults }) => faults.once('GET /me/earnings', { change: 'withdrawableMinor', to: 14_999 }),
  ],
  [UNAVAILABLE, 15_000, ({ world, scope }) => (payeeOf(world, scope.accountId)!.changePending = true)],
  [
    UNAVAILABLE,
    15_000,
    ({ faults }) => faults.once('GET /me/earnings', { change: 'withdrawalRestricted', to: null }),
  ],
  [
    '收益方认证归属不匹配，请重新进入',
    15_000,
    ({ faults }) => faults.once('GET /me/kyc', { change: 'userId', to: 'x' }),
  ],
])('nothing is written down or sent: %s', async (sentence, amountMinor, prepare) => {
  const scene = await open();
  prepare(scene);
  await expect(scene.application.submit(amountMinor, true, signal)).rejects.toThrow(sentence);
  expect([await securePaymentStorage.read(scene.key), scene.sent('POST')]).toEqual([null, []]);
});

test('a damaged or foreign record blocks, and stays as it is', async () => {
  const { application, key, scope, sent } = await open();
  const journal = { version: 1, scope, amountMinor: 15_000, idempotencyKey: 'key-0001', withdrawalId: null };
  const foreign = '原申请归属或内容不匹配，已停止操作，请联系平台客服';
  for (const [text, sentence] of [
    ['{', '原申请记录无法读取，已停止新申请，请联系平台客服'],
    ['[]', '个人提现信息不完整，请重新加载'],
    [JSON.stringify({ ...journal, more: 1 }), foreign],
    [JSON.stringify({ ...journal, scope: { ...scope, environment: 'preview' } }), foreign],
  ] as const) {
    await securePaymentStorage.write(key, text);
    await expect(application.submit(15_000, true, signal)).rejects.toThrow(sentence);
    expect(await securePaymentStorage.read(key)).toBe(text);
  }
  expect(sent('POST')).toEqual([]);
});

test('a second write is refused at once, and a read waits for the first', async () => {
  const { application, createPersonal } = await open();
  const other = createPersonal(() => true);
  const first = application.submit(15_000, true, signal);
  const loading = other.load(signal);
  await expect(other.submit(15_000, true, signal)).rejects.toThrow('原申请正在处理，请勿重复操作');
  expect((await loading).record).toEqual(await first);
});

test.each([true, false])(
  'a 401 ends the visit, and the session if the phone still holds it: %s',
  async (isHeld) => {
    const { application, faults } = await open();
    const expired = watchSessionExpiry();
    if (!isHeld) await saveAccessToken('zts_another');
    faults.once('GET /me/kyc', { refuse: 401 });
    await expect(application.eligibility(signal)).rejects.toMatchObject({ status: 401 });
    expect(expired).toHaveBeenCalledTimes(Number(isHeld));
    await expect(application.load(signal)).rejects.toThrow('个人提现会话已结束，请重新进入');
  },
);

test('what a member pays the platform for a course is pending with its author', async () => {
  const { client, world, scope } = await open();
  const { zhou } = world.accounts;
  const course = world.courses.all.find(
    ({ id, ownerUserId, priceMinor, status }) =>
      ownerUserId === scope.accountId &&
      priceMinor > 0 &&
      status === 'published' &&
      !world.learning.entitlementOf(zhou.id, id),
  )!;
  const before = await client.summary();
  const body = JSON.stringify({ subjectType: 'course', subjectId: course.id });
  await unguardedRequest('/orders', { method: 'POST', body }, world.sessions.open(zhou));
  expect(await client.summary()).toEqual(before);
  world.cashier.pay(world.payments.pay(world.payments.sales[0]!).atCashier);
  expect(await client.summary()).toEqual({
    ...before,
    pendingMinor: before.pendingMinor! + Math.floor(course.priceMinor * 0.9),
  });
});
