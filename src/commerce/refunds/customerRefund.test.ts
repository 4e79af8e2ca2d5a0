import { expect, test } from 'vitest';

import { API_URL, apiRequest } from '../../core/api';
import { securePostDraftStorage as storage } from '../../core/session/sessionStorage';
import { watchSessionExpiry } from '../../core/testing/watchSessionExpiry';
import { POST_APPEAL, POST_REFUND, refundScene, REJECTED } from '../testing/refundScene';
import type { CustomerRefundClient } from './createAndroidCustomerRefundClient';
import { customerRefundRecoveryNative } from './openCustomerRefundClient';

type Scene = Awaited<ReturnType<typeof refundScene>>;

const LOOKUP = 'GET /orders/{id}/refunds/requests/{key}';
const UNKNOWN = '提交结果未知，原键和原正文已保留；请查询原键，不会再次提交';
const { origin } = new URL(API_URL);
const keyOf = (prefix: string, { accountId, order }: Scene) =>
  `${prefix}.v1.${Buffer.from(`${origin}:${accountId}:${order.id}`).toString('hex')}`;
const headKey = (scene: Scene) => keyOf('customer-refund-keyed', scene);
const firstKeyOf = ({ sent }: Scene) => String(sent(POST_REFUND)[0]!.key);
const evidence = [{ type: '截图', url: 'https://example.com/a.png' }];

async function ask(client: CustomerRefundClient, amountMinor = 500, reason = ' 买重了 ') {
  const { order } = await client.load();
  return client.request(order!, amountMinor, reason, null, evidence);
}

async function appeal(client: CustomerRefundClient) {
  const { order, records } = await client.load();
  return client.appeal(order!, records[0]!.id, records[0]!.amountMinor, '提前请过假');
}

function payOut({ world }: Scene) {
  world.later.decide('refund review');
  world.later.decide('refund payout');
}

test('a request is paid in part, and the next one is stored behind it until the order is refunded', async () => {
  const scene = await refundScene();
  const client = scene.open();
  expect(await ask(client)).toMatchObject({
    state: 'submitted',
    canRequest: false,
    records: [{ title: '买重了' }],
  });
  const idempotencyKey = firstKeyOf(scene);
  await ask(client);
  expect(scene.sent(POST_REFUND)).toHaveLength(1);

  payOut(scene);
  expect(await client.load()).toMatchObject({
    state: 'ready',
    canRequest: true,
    order: { remainingMinor: 9400 },
  });
  const head = await storage.read(headKey(scene));
  await ask(client, 9400);
  expect(await storage.read(headKey(scene))).toBe(head);
  expect(JSON.parse((await storage.read(`${headKey(scene)}.next.${idempotencyKey}`))!)).toMatchObject({
    previousRequestKey: idempotencyKey,
    previousReceipt: { status: 'succeeded', adjustedMinor: 500 },
    intent: { refundId: scene.refunds()[0]!.id },
  });

  payOut(scene);
  expect(await scene.open().load()).toMatchObject({ canRequest: false, summary: { status: 'refunded' } });
});

test('this build refuses a request unsent, and its key stays pending without a second try', async () => {
  const scene = await refundScene();
  const { order } = await scene.open().load();
  expect(await ask(scene.open({ request: apiRequest }))).toMatchObject({
    state: 'pending',
    requestReason: UNKNOWN,
  });
  expect(await scene.open().request(order!, 100, '再试一次')).toMatchObject({
    requestReason: '原键暂未查到申请；这不是重新提交许可，请保留原记录稍后查询',
    pendingDraft: { amountMinor: 500, reason: '买重了', evidence },
  });
  expect(scene.sent('POST')).toEqual([]);
});

test.each([
  { lost: 'after' as const },
  { change: 'requestedMinor', to: 501 },
  { change: 'applicantUserId', to: 'somebody else' },
])('a reply that proves nothing (%o) leaves the request pending until its key is found', async (fault) => {
  const scene = await refundScene();
  scene.faults.once(POST_REFUND, fault);
  expect((await ask(scene.open())).requestReason).toBe(UNKNOWN);
  expect((await scene.open().load()).state).toBe('submitted');
  expect(scene.sent(POST_REFUND)).toHaveLength(1);
});

test.each([
  ['requestFingerprint', 'f'.repeat(64), '原申请摘要不匹配，记录已保留，不能重新提交'],
  ['canSubmitNewRequest', true, '原申请查询身份不匹配，记录已保留'],
  ['refund.status', 'mislaid', '原退款申请回执不匹配，记录已保留'],
  ['refund.id', '11111111-1111-4111-8111-111111111111', '原退款申请回执不匹配，记录已保留'],
  ['status', 'not_found', '原申请未查到结果格式不可验证'],
])('a lookup with another %s is refused', async (change, to, sentence) => {
  const scene = await refundScene();
  await ask(scene.open());
  scene.faults.once(LOOKUP, { change, to });
  await expect(scene.open().load()).rejects.toThrow(sentence);
});

test.each([
  ['head', 'a.png', 'b.png', '原现金退款申请的身份或摘要不可验证，记录已保留，不能重新提交'],
  ['head', '"payee"', '"payer"', '原现金退款申请的身份或摘要不可验证，记录已保留，不能重新提交'],
  ['next', '"previousFingerprint":"', '"previousFingerprint":"0', '后继退款申请与原记录不匹配，记录已保留'],
  ['next', '"succeeded"', '"processing"', '原退款终态回执不可验证，记录已保留'],
  ['next', '"amountMinor":500', '"amountMinor":600', '后继退款申请的原回执不匹配，记录已保留'],
])('a %s record with %s changed blocks the order and stays', async (which, from, to, sentence) => {
  const scene = await refundScene();
  await ask(scene.open());
  payOut(scene);
  await ask(scene.open());
  const key = which === 'head' ? headKey(scene) : `${headKey(scene)}.next.${firstKeyOf(scene)}`;
  const damaged = (await storage.read(key))!.replace(from, to);
  await storage.write(key, damaged);
  await expect(scene.open().load()).rejects.toThrow(sentence);
  expect(await storage.read(key)).toBe(damaged);
});

const withKey = (key: string) => ({
  recovery: { ...customerRefundRecoveryNative, uuid: () => key, queryEnabled: true, submitEnabled: true },
});

test('a key that was used before is never used again', async () => {
  const scene = await refundScene();
  const client = scene.open(withKey('the-same-key-twice'));
  await ask(client);
  payOut(scene);
  await expect(ask(client)).rejects.toThrow('新申请不能复用任何历史申请键，原记录已保留');
});

test.each<[string, (scene: Scene) => Promise<unknown>]>([
  ['申请金额与原订单可退额度不符', ({ open }) => ask(open(), 9901)],
  ['申请正文包含账号凭据，已停止提交', ({ open, token }) => ask(open(), 500, `见 ${token}`)],
  ['原申请键不可验证，不能重新提交', ({ open }) => ask(open(withKey('')))],
  [
    '重新认证的账号与原申请账号不一致，不会提交',
    ({ open, faults, world }) => {
      faults.once('GET /auth/me', { change: 'id', to: world.accounts.chen.id });
      return ask(open());
    },
  ],
  [
    '原订单状态或可退金额已变化，请重新核对后填写',
    async ({ open, order }) => {
      const { order: seen } = await open().load();
      order.status = 'partially_refunded';
      return open().request(seen!, 500, '买重了');
    },
  ],
])('nothing is stored or sent: %s', async (sentence, attempt) => {
  const scene = await refundScene();
  await expect(attempt(scene)).rejects.toThrow(sentence);
  expect([await storage.read(headKey(scene)), scene.sent('POST')]).toEqual([null, []]);
});

test('one operation runs at a time, and a trip to another app ends it before anything is sent', async () => {
  const scene = await refundScene();
  const client = scene.open();
  const { order } = await client.load();
  const answer = scene.faults.hold('GET /auth/me');
  const asking = client.request(order!, 500, '买重了');
  await expect(scene.open().load()).rejects.toThrow('正在核对或提交，请勿重复操作');
  await expect.poll(() => scene.sent('GET /auth/me').length).toBe(1);
  client.setActive(false);
  client.setActive(true);
  answer();
  await expect(asking).rejects.toThrow('登录或订单页面已变化，请重新进入');
  expect([scene.sent('POST'), client.canSubmit()]).toEqual([[], true]);
});

test('unsound options only take the form away, but a 401 on them leads to sign-in', async () => {
  const { open, faults } = await refundScene(REJECTED);
  const expired = watchSessionExpiry();
  faults.once('GET /orders/{id}/refund-options', { change: 'canRequest', to: true });
  expect(await open().load()).toMatchObject({
    order: null,
    requestReason: '退款申请条件暂不可用，请稍后核对；订单与售后记录仍可查看。',
    records: [{ statusLabel: '审核未通过' }],
  });
  faults.once('GET /orders/{id}/refund-options', { refuse: 401 });
  await expect(open().load()).rejects.toMatchObject({ status: 401 });
  expect(expired).toHaveBeenCalledOnce();
});

test('1000 refunds are all read, and one more leaves the list unchecked', async () => {
  const { open, world, refunds } = await refundScene(REJECTED);
  const [rejected] = refunds();
  const add = () => world.refunds.all.push({ ...rejected!, id: crypto.randomUUID() });
  for (let count = world.refunds.ofBuyer(rejected!.order.buyerUserId).length; count < 1000; count += 1) add();
  expect((await open().load()).records).toHaveLength(refunds().length);
  add();
  await expect(open().load()).rejects.toThrow('退款记录尚未全部核对，暂不能提交新申请');
});

test('an appeal whose reply was lost is settled by the refund that shows it', async () => {
  const scene = await refundScene(REJECTED);
  scene.faults.once(POST_APPEAL, { lost: 'after' });
  expect((await appeal(scene.open())).requestReason).toBe('提交结果尚未核对，请刷新原申请，不要重复提交');
  expect((await scene.open().load()).state).toBe('current_state');
  expect(await storage.read(keyOf('customer-refund', scene))).toBeNull();
});

test('this build refuses an appeal unsent, and no second one follows', async () => {
  const scene = await refundScene(REJECTED);
  await appeal(scene.open({ request: apiRequest }));
  expect(await appeal(scene.open())).toMatchObject({
    state: 'pending',
    requestReason: '上次提交尚未核对，请先刷新原申请',
  });
  expect(scene.sent('POST')).toEqual([]);
});

test('a record of the first format stays pending, and a damaged one fails every load', async () => {
  const scene = await refundScene(REJECTED);
  const { accountId, order, open } = scene;
  const { id: refundId, reason } = scene.refunds()[0]!;
  const old = {
    version: 1,
    accountId,
    origin,
    orderId: order.id,
    action: 'request',
    amountMinor: 16_800,
    reason,
    refundId,
    acknowledged: true,
  };
  const key = keyOf('customer-refund', scene);
  await storage.write(key, JSON.stringify(old));
  expect((await open().load()).requestReason).toBe(
    '旧版提交的金额单位尚未核对，请保留记录并联系管理员，不要重复提交',
  );
  await storage.write(
    key,
    JSON.stringify({ ...old, version: 2, currency: 'USD', minorUnitScale: 100, exceptionReason: null }),
  );
  await expect(open().load()).rejects.toThrow('上次售后提交记录无法核对，请保留记录并联系管理员');
});

test('a request without a key whose outcome is unknown bars one with a key', async () => {
  const scene = await refundScene();
  const { accountId, order } = scene;
  const { order: seen } = await scene.open().load();
  const unkeyed = {
    version: 2,
    currency: 'CNY',
    minorUnitScale: 100,
    exceptionReason: null,
    accountId,
    origin,
    orderId: order.id,
    action: 'request',
    amountMinor: 500,
    reason: '买重了',
    refundId: null,
    acknowledged: false,
  };
  await storage.write(keyOf('customer-refund', scene), JSON.stringify(unkeyed));
  expect(await scene.open().request(seen!, 500, '买重了')).toMatchObject({
    state: 'pending',
    canRequest: false,
  });
  expect(scene.sent('POST')).toEqual([]);
});
