import { expect, test, vi } from 'vitest';

import { type Life, surviveCrashes } from '../../../core/testing/crashes';
import { unguardedRequest } from '../../../core/testing/unguardedRequest';
import { watchSessionExpiry } from '../../../core/testing/watchSessionExpiry';
import { connectManager } from '../../../management/testing/connectManager';
import { createMemoryStore, setSecureStore, type StoredValues } from '../../../platform/secureStore.node';
import { merchantPorts } from '../../merchantPorts';
import { merchantScope } from '../../merchantScope';
import { createPendingOperation } from '../../operations/pendingOperation';
import { DECIDE, REVIEW, waitingRefunds } from '../../testing/ownerRefunds';
import { createOwnerRefundRecoveryClient } from './createOwnerRefundRecoveryClient';
import type { OwnerRefundPorts } from './ownerRefundScope';

const half = { decision: 'approve', mode: 'percent', value: '50', reason: '退一半' } as const;
const BLOCKED = '原审核尚未核实，请先核对原请求';
const UNCONFIRMED = '本次结果尚未确认，请核对原请求，不会自动重提';

async function scene(own: Partial<OwnerRefundPorts> = {}) {
  const values: StoredValues = new Map();
  setSecureStore(createMemoryStore(values));
  const manager = await connectManager();
  const ports = { ...merchantPorts(manager.scope, () => true), request: unguardedRequest, ...own };
  const client = createOwnerRefundRecoveryClient(ports);
  const [refund, another] = waitingRefunds(manager.world);
  const decide = async (id = refund!.id) => client.submit(await client.review(id), half, true);
  const records = () => [...values].filter(([key, text]) => key.startsWith('owner-refund.v1.') && text);
  return { ...manager, ports, client, refund: refund!, another: another!, decide, records };
}

test('a decision is sent once, and its receipt clears the record', async () => {
  const { client, refund, sent, records } = await scene();
  const review = await client.review(refund.id);
  const first = client.submit(review, half, true);
  await expect(client.submit(review, half, true)).rejects.toThrow('正在核对原请求，请勿重复点击');
  expect((await first).approvedMinor).toBe(refund.requestedMinor / 2);
  expect([refund.status, sent(DECIDE).length, records()]).toEqual(['processing', 1, []]);
});

test('a lost reply blocks every refund until the lookup brings its receipt, also after the payout', async () => {
  const { client, decide, another, faults, world } = await scene();
  faults.once(DECIDE, { lost: 'after' });
  await expect(decide()).rejects.toThrow(UNCONFIRMED);
  await expect(decide(another.id)).rejects.toThrow(BLOCKED);
  world.later.decide('refund payout');
  expect(await client.recover()).toMatchObject({ status: 'completed' });
  expect(await client.pending()).toBeNull();
});

test('a decision whose maker has lost the right meanwhile keeps its record', async () => {
  let loseRight = () => {};
  const { decide, faults, records } = await scene({
    async request(path, options, token) {
      const reply = await unguardedRequest(path, options, token);
      if (options?.method === 'POST') loseRight();
      return reply;
    },
  });
  loseRight = () => faults.once('GET /account/access-context', { refuse: 403 });
  await expect(decide()).rejects.toThrow('未获得退款审核权限，请联系社群主');
  expect(records()).toHaveLength(1);
});

test('a request that is proved unapplied is archived, and allows a new key for its own refund only', async () => {
  const { client, decide, refund, another, sent, records, ports } = await scene();
  const { uuid } = ports;
  // The refund changes after the last read, just before the request leaves.
  ports.uuid = () => {
    refund.reason = '改了理由';
    return uuid();
  };
  await expect(decide()).rejects.toMatchObject({ kind: 'conflict' });
  await expect(decide()).rejects.toThrow(BLOCKED);
  expect(await client.recover()).toMatchObject({ status: 'rejected' });
  await expect(decide(another.id)).rejects.toThrow(BLOCKED);

  const [[key, rejected] = []] = records();
  await decide();
  const [old, fresh] = sent(DECIDE).map(({ path }) => path.split('/').at(-1));
  expect(fresh).not.toBe(old);
  expect(records()).toEqual([[`${key}.rejected.${old}`, rejected]]);
});

test('a refund that changed since it was shown is not decided', async () => {
  const { client, refund, sent } = await scene();
  const review = await client.review(refund.id);
  refund.requestedMinor -= 1;
  await expect(client.submit(review, half, true)).rejects.toThrow('原退款资料已变化，请重新读取并确认');
  expect(sent('POST')).toEqual([]);
});

test('an unsettled write of the finance workspace blocks, and shows as a legacy record', async () => {
  const { client, decide, ports, another } = await scene();
  const { scopeText: _, ...owner } = merchantScope(ports);
  const operation = { ...owner, action: 'invoice_reject', targetId: another.id, requestId: 'request-1' };
  await createPendingOperation(ports.storage, merchantScope(ports)).write(operation);
  await expect(decide()).rejects.toThrow(BLOCKED);
  expect(await client.pending()).toMatchObject({
    refundId: another.id,
    refundNo: '旧版原操作',
    legacy: true,
  });
});

test.each<[string, (text: string, token: string) => string]>([
  ['is cut short', (text) => text.slice(0, -1)],
  ['has a key more', (text) => text.replace('{', '{"more":1,')],
  ['holds the token', (text, token) => text.replace('退一半', token)],
])('a record that %s blocks and stays', async (_, damage) => {
  const { client, decide, faults, records, ports } = await scene();
  faults.once(DECIDE, { lost: 'before' });
  await expect(decide()).rejects.toThrow(UNCONFIRMED);
  const [key, text] = records()[0]!;
  const damaged = damage(text!, ports.token);
  await ports.storage.write(key, damaged);
  await expect(client.recover()).rejects.toThrow('原审核记录无法读取，已保留，请联系支持人员');
  expect(records()).toEqual([[key, damaged]]);
});

test('nothing leaves when the store loses the record', async () => {
  const storage = { read: async () => null, write: async () => {}, remove: async () => {} };
  const { decide, sent } = await scene({ storage });
  await expect(decide()).rejects.toThrow('原审核记录保存未确认，本次未发送');
  expect(sent('POST')).toEqual([]);
});

test.each([
  [401, '登录已失效，请重新登录', [[401]], 1],
  [403, '未获得退款审核权限，请联系社群主', [[403]], 0],
  [404, '原退款核对服务尚未可用，请稍后再试', [], 0],
])('a %i ends in %s', async (status, sentence, denials, expiries) => {
  const onAccessDenied = vi.fn();
  const { decide, faults } = await scene({ onAccessDenied });
  const expired = watchSessionExpiry();
  faults.once(REVIEW, { refuse: status });
  await expect(decide()).rejects.toThrow(sentence);
  expect(onAccessDenied.mock.calls).toEqual(denials);
  expect(expired).toHaveBeenCalledTimes(expiries);
});

test.each([
  [{ enabled: false }, '本版本暂未开放原退款审核'],
  [{ writesEnabled: false }, '本版本尚未开放退款审核提交'],
])('with %j the queue is still read', async (switches, sentence) => {
  const { client, decide, world } = await scene(switches);
  await expect(decide()).rejects.toThrow(sentence);
  expect((await client.queue()).total).toBe(waitingRefunds(world).length);
});

async function clientIn({ sandbox: { world }, account, token }: Life) {
  const session = { accountId: account.id, communityId: world.communities.reading.id, token };
  return (await import('./createOwnerRefundRecoveryClient')).createOwnerRefundRecoveryClient({
    ...(await import('../../merchantPorts')).merchantPorts(session, () => true),
    request: (await import('../../../core/testing/unguardedRequest')).unguardedRequest,
  });
}

test('a decision survives a crash anywhere', () =>
  surviveCrashes({
    async write(life) {
      const client = await clientIn(life);
      await client.submit(await client.review(waitingRefunds(life.sandbox.world)[0]!.id), half, true);
    },
    async restart(life) {
      const answer = await (await clientIn(life)).recover();
      if (!answer) return 'nothing';
      return answer.status === 'completed' ? 'done' : 'pending';
    },
    effects: ({ world }) => world.ownerDecisions.size,
  }));
