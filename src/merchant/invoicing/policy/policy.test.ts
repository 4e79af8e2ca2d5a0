import { expect, test } from 'vitest';

import { type Life, surviveCrashes } from '../../../core/testing/crashes';
import { testReader } from '../../../core/testing/replies';
import { watchSessionExpiry } from '../../../core/testing/watchSessionExpiry';
import { type InvoicingScene, invoicingScene, setupOf } from '../../testing/invoicingScene';
import { createManagedInvoicePolicyClient } from './createManagedInvoicePolicyClient';
import {
  type InvoicePolicyChanges,
  readChanges,
  readInvoicePolicy,
  readPlatformPolicy,
} from './invoicePolicy';

const READ = 'GET /invoice-management/communities/{id}/policy';
const SAVE = 'PUT /invoice-management/communities/{id}/policy';
const KEPT = '政策结果尚未确认，未决记录已保留；请查询原政策，不要重复提交';
const DROPPED = '本次政策变更未完成，请重新读取当前政策后再准备';
const WALLET = { walletDeliveryEnabled: true };
const AUTOMATIC = { processingMode: 'AUTO_AFTER_APPLICATION' } as const;

const bare = {
  merchantProfileId: 'm1',
  version: 3,
  processingMode: 'MANUAL_REVIEW',
  ordinaryEnabled: true,
  specialEnabled: false,
  nonWechatEnabled: false,
};
const full = { ...bare, siteDeliveryEnabled: true, emailDeliveryEnabled: true, ...WALLET };
const platform = {
  settlementGate: 'NO_INVOICE_BLOCK',
  settlementGraceDays: 0,
  blockOnConsumerInvoiceOverdue: true,
  blockOnAuthorizationLoss: true,
  blockOnFeeInvoiceFailure: false,
  manualReleaseEnabled: true,
};
testReader('an invoice policy', (reply) => readInvoicePolicy(reply, 'm1'), full, bare);
testReader('a settlement policy', readPlatformPolicy, platform, {});

async function seenPolicy(prepare?: (scene: InvoicingScene) => void) {
  const scene = await invoicingScene();
  prepare?.(scene);
  const client = createManagedInvoicePolicyClient(scene.ports);
  const { snapshot } = await client.inspect();
  return {
    ...scene,
    client,
    snapshot,
    save: (changes: InvoicePolicyChanges) => client.save(snapshot, changes, true),
  };
}

test('a save sends the changes and then the version, and is settled by a new read', async () => {
  const { client, snapshot, sent, stored } = await seenPolicy();
  const saved = await client.save(snapshot, 'AUTO_AFTER_APPLICATION', true);
  expect(saved).toMatchObject({
    confirmed: true,
    pending: null,
    snapshot: { policy: { version: 4, ...AUTOMATIC } },
  });
  expect(sent(SAVE).map(({ body }) => JSON.stringify(body))).toEqual([
    '{"processingMode":"AUTO_AFTER_APPLICATION","expectedVersion":3}',
  ]);
  expect(stored.size).toBe(0);
});

test.each([
  [{}, '不能通过商户政策入口修改平台结算或未知字段'],
  [{ settlementGate: 'NO_INVOICE_BLOCK' }, '不能通过商户政策入口修改平台结算或未知字段'],
  [{ ordinaryEnabled: undefined }, '请选择有效的开票政策字段'],
])('%j is no change of a policy', (changes, sentence) => {
  expect(() => readChanges(changes)).toThrow(sentence);
});

const withoutWallet = ({ setup }: InvoicingScene) =>
  Reflect.deleteProperty(setup.policy, 'walletDeliveryEnabled');
const syncedLater = ({ setup }: InvoicingScene) =>
  Object.assign(setup.capability ?? {}, { lastSuccessfulSyncAt: '2999-01-01T00:00:00Z' });

test.each<[string, InvoicePolicyChanges, ((scene: InvoicingScene) => void)?]>([
  ['本版本只查询开票政策', WALLET, ({ ports }) => (ports.enabled = false)],
  ['当前入口不支持关闭站内交付', { siteDeliveryEnabled: false }],
  ['请先修改开票方式并确认本次变更', { ordinaryEnabled: true }],
  ['相关政策字段尚未由服务端支持', WALLET, withoutWallet],
  ['交付政策尚未完整支持', { emailDeliveryEnabled: false }, withoutWallet],
  ['需要当前社群的财务及商户管理权限', { specialEnabled: false }, ({ revoke }) => revoke('merchant.manage')],
  ['不能启用自动开票', AUTOMATIC, syncedLater],
  ['不能启用自动开票', { ...AUTOMATIC, ordinaryEnabled: false }],
])('a change is refused before anything is stored: %s', async (sentence, changes, prepare) => {
  const { save, sent, stored } = await seenPolicy(prepare);
  await expect(save(changes)).rejects.toThrow(sentence);
  expect([sent(SAVE), stored.size]).toEqual([[], 0]);
});

test("another's save and a change of rights are noticed, before a save and between the two reads", async () => {
  const CHANGED = '开票政策或权限版本已变化，请保留选择并重新核对';
  const { client, save, setup, faults, revoke } = await seenPolicy();
  setup.policy.version += 1;
  await expect(save(WALLET)).rejects.toThrow(CHANGED);
  const { snapshot } = await client.inspect();
  revoke('data.export');
  await expect(client.save(snapshot, WALLET, true)).rejects.toThrow(CHANGED);
  faults.once(READ, { change: 'emailDeliveryEnabled', to: false });
  await expect(client.inspect()).rejects.toThrow('开票政策在读取期间已变化，请重新查询');
});

test.each([
  [{ refuse: 409 }, DROPPED],
  [{ refuse: 422 }, DROPPED],
  [{ refuse: 401 }, KEPT],
  [{ lost: 'after' }, KEPT],
  [{ change: 'version', to: 9 }, KEPT],
] as const)('after %j: %s', async (fault, sentence) => {
  const expired = watchSessionExpiry();
  const { client, save, faults } = await seenPolicy();
  faults.once(SAVE, fault);
  await expect(save(WALLET)).rejects.toThrow(sentence);
  expect((await client.inspect()).pending !== null).toBe(sentence === KEPT);
  expect(expired).toHaveBeenCalledTimes('refuse' in fault && fault.refuse === 401 ? 1 : 0);
});

test('a conflict that says that the result is unknown keeps the record', async () => {
  const { save } = await seenPolicy(({ ports }) => {
    const { request } = ports;
    const unknown = Object.assign(new Error(), { status: 409, code: 'RESULT_UNKNOWN' });
    ports.request = (path, options, token) =>
      options?.method === 'PUT' ? Promise.reject(unknown) : request(path, options, token);
  });
  await expect(save(WALLET)).rejects.toThrow(KEPT);
  await expect(save(WALLET)).rejects.toThrow('原政策结果仍待核对，只能查询，不会再次提交');
});

test.each([
  ['the policy as it was saved', 0, true],
  ["another's later save", 1, true],
  ['an earlier version', -1, false],
])(
  'a save whose receipt is stored, and then a read of %s (%i): settled is %s',
  async (_, versions, settles) => {
    const { client, save, setup, faults, afterStoring, stored } = await seenPolicy();
    let writes = 0;
    afterStoring(() => ++writes === 2 && faults.once(READ, { refuse: 403 }));
    await expect(save(WALLET)).rejects.toThrow(KEPT);
    setup.policy.version += versions;
    if (versions !== 0) setup.policy.walletDeliveryEnabled = false;
    const { confirmed, snapshot } = await client.inspect();
    expect([confirmed, stored.size]).toEqual([settles, settles ? 0 : 1]);
    if (versions > 0) await client.save(snapshot, WALLET, true);
  },
);

test('a record of the first format is settled by its scope alone, and a damaged one stays', async () => {
  const { client, ports, stored, session, setup } = await seenPolicy();
  const { origin } = new URL(ports.apiUrl);
  const { accountId, communityId } = session;
  const key = `managed-invoice-policy.v1.${Buffer.from(`${origin}:${accountId}:${communityId}`).toString('hex')}`;
  const merchantId = setup.merchant.id;
  const { merchantProfileId: _id, ...scope } = bare;
  const acknowledged = { merchantId, ...scope, specialEnabled: true };
  const record = {
    version: 1,
    origin,
    accountId,
    communityId,
    merchantId,
    mode: 'MANUAL_REVIEW',
    requestId: 'request-1',
    acknowledged,
  };

  const damaged = JSON.stringify({ ...record, expectedVersion: 1 });
  stored.set(key, damaged);
  await expect(client.inspect()).rejects.toThrow(
    '原政策操作记录无法确认，已保留；请联系支持人员，不要重复提交',
  );
  expect(stored.get(key)).toBe(damaged);

  stored.set(key, JSON.stringify({ ...record, expectedVersion: 2 }));
  expect([(await client.inspect()).confirmed, stored.size]).toEqual([true, 0]);
});

test('a save survives a crash anywhere', () => {
  async function open({ sandbox, account, token }: Life) {
    const { merchantPorts } = await import('../../merchantPorts');
    const { createManagedInvoicePolicyClient: create } = await import('./createManagedInvoicePolicyClient');
    const communityId = sandbox.world.communities.reading.id;
    const client = create(merchantPorts({ accountId: account.id, communityId, token }, () => true));
    return { client, ...(await client.inspect()) };
  }
  return surviveCrashes({
    async write(life) {
      const { client, snapshot, pending } = await open(life);
      const isOn = snapshot.policy.walletDeliveryEnabled;
      // Nobody tries again who sees the change settled. While it's pending, any other change must be refused.
      if (pending || !isOn) await client.save(snapshot, { walletDeliveryEnabled: !isOn }, true);
    },
    async restart(life) {
      const { pending, confirmed } = await open(life);
      return pending ? 'pending' : confirmed ? 'done' : 'nothing';
    },
    effects: (sandbox) => setupOf(sandbox).policy.version - 3,
  });
});
