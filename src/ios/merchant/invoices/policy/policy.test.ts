import { expect, test } from 'vitest';

import type { Sandbox } from '../../../../../sandbox/sandbox';
import { type Life, surviveCrashes } from '../../../../core/testing/crashes';
import { businessActionStorage } from '../../../growth/businessActionStorage';
import { merchantOwner } from '../../../testing/merchantOwner';
import { loadMerchantInvoiceWorkspace } from '../invoiceWorkspace';
import { merchantPolicySaveStore } from './merchantPolicySaveStore';
import { recoverMerchantPolicySave, setMerchantInvoiceMode } from './policyClient';
import { checkedRequest, newMerchantPolicySaveRequest } from './policySave';

const SAVE = 'PUT /invoice-management/communities/{id}/policy';
const LOOKUP = 'GET /invoice-management/communities/{id}/policy/save-requests/{key}';
const AUTO = 'AUTO_AFTER_APPLICATION';
const { signal } = new AbortController();
const always = () => true;
const setupOf = ({ world }: Sandbox) =>
  world.invoiceSetups.of(world.merchants.of(world.communities.reading.id)!);

async function open() {
  const sandbox = await merchantOwner();
  const scope = sandbox.context;
  const seen = await loadMerchantInvoiceWorkspace(scope, signal, always);
  const store = merchantPolicySaveStore(scope, seen.merchant.id);
  return {
    ...sandbox,
    scope,
    store,
    setup: setupOf(sandbox),
    save: (enabled = true, beforeWrite?: () => void) =>
      setMerchantInvoiceMode(scope, seen, AUTO, signal, enabled, always, beforeWrite),
    lookUp: async () => recoverMerchantPolicySave(scope, (await store.read())!.request!, signal, always),
  };
}
type Scene = Awaited<ReturnType<typeof open>>;

test.each<[string, (scene: Scene) => unknown, boolean?]>([
  ['本版仅供核对开票策略', () => {}, false],
  ['开票策略已变化', ({ setup }) => (setup.policy.version += 1)],
  ['商户开票授权或普通发票条件尚未确认', ({ setup }) => (setup.capability!.securityExpiresAt = '2001-01-01')],
  ['商户开票授权或普通发票条件尚未确认', ({ setup }) => (setup.capability!.lastSuccessfulSyncAt = null)],
  [
    '当前账号或社群权限已变化',
    ({ faults }) =>
      faults.once('GET /account/access-context', {
        change: 'currentCommunity.capabilities',
        to: ['finance.manage'],
      }),
  ],
])('%s: nothing is recorded or sent', async (sentence, arrange, enabled = true) => {
  const scene = await open();
  arrange(scene);
  await expect(scene.save(enabled)).rejects.toThrow(sentence);
  expect([await scene.store.read(), scene.sent(SAVE)]).toEqual([null, []]);
});

test.each([
  ['requestFingerprint', 'f'.repeat(64), '保存结果与上次记录不一致'],
  ['actorUserId', 'other', '保存结果与上次记录不一致'],
  ['appliedVersion', 3, '保存结果尚未确认'],
  ['policy.processingMode', 'MANUAL_REVIEW', '保存结果尚未确认'],
  ['status', 'rejected', '保存结果尚未确认'],
  ['status', 'pending', '保存结果还在确认'],
])('a receipt whose %s is %s settles nothing, and the lookup does', async (field, to, sentence) => {
  const { save, lookUp, store, faults } = await open();
  faults.once(SAVE, { change: `saveReceipt.${field}`, to });
  await expect(save()).rejects.toThrow(sentence);
  expect((await store.read())?.pending).toBe(true);
  expect((await lookUp()).status).toBe('completed');
  expect((await store.read())?.pending).toBe(false);
});

test('a rejection settles the save and leaves the policy as it was', async () => {
  const { save, store, setup } = await open();
  const { policy, saveReceipt } = await save(true, () => void (setup.policy.version += 1));
  expect([saveReceipt.status, policy.processingMode, (await store.read())?.pending]).toEqual([
    'rejected',
    'MANUAL_REVIEW',
    false,
  ]);
});

test('a save that never arrived stays pending and blocks the next', async () => {
  const { save, lookUp, faults, sent } = await open();
  faults.once(SAVE, { lost: 'before' });
  await expect(save()).rejects.toThrow();
  expect((await lookUp()).status).toBe('not_found');
  faults.once(LOOKUP, { change: 'mayStartNewIntent', to: true });
  await expect(lookUp()).rejects.toThrow('保存结果还在确认，请保留上次记录');
  await expect(save()).rejects.toThrow('保存结果还在确认，请先核对上次记录');
  expect(sent(SAVE)).toHaveLength(1);
});

test('a request or record that doesn’t fit is refused, and the record stays', async () => {
  const { scope, store, save, setup } = await open();
  const { id } = setup.merchant;
  const request = newMerchantPolicySaveRequest(scope, id, 2_147_483_646, AUTO);
  for (const change of [
    { expectedVersion: 2_147_483_647 },
    { requestKey: 'AAAAAAAA-AAAA-4AAA-8AAA-AAAAAAAAAAAA' },
  ]) {
    expect(() => checkedRequest({ ...request, ...change }, scope, id)).toThrow(
      '上次保存记录与当前账号或商户不一致',
    );
  }
  const slot = businessActionStorage(scope.accountId, `/merchant-invoice-policy/${scope.communityId}/${id}`);
  const damaged = { pending: false, receiptId: id, mode: AUTO, expectedVersion: 3, request };
  await slot.write(damaged);
  await expect(store.read()).rejects.toThrow('上次保存内容无法确认');
  await expect(save()).rejects.toThrow('上次保存内容无法确认');
  expect(await slot.read()).toEqual(damaged);
});

const scopeOf = ({ token, account, sandbox }: Life) => ({
  token,
  accountId: account.id,
  communityId: sandbox.world.communities.reading.id,
});

test('a policy save survives a crash anywhere', { timeout: 120_000 }, () =>
  surviveCrashes({
    async write(life) {
      const seen = await (
        await import('../invoiceWorkspace')
      ).loadMerchantInvoiceWorkspace(scopeOf(life), signal, always);
      await (
        await import('./policyClient')
      ).setMerchantInvoiceMode(scopeOf(life), seen, AUTO, signal, true, always);
    },
    async restart(life) {
      const { merchantPolicySaveStore: storeOf } = await import('./merchantPolicySaveStore');
      const stored = await storeOf(scopeOf(life), setupOf(life.sandbox).merchant.id).read();
      if (!stored?.request) return 'nothing';
      const { recoverMerchantPolicySave: recover } = await import('./policyClient');
      const found = await recover(scopeOf(life), stored.request, signal, always).catch(() => null);
      return found?.status === 'completed' || !stored.pending ? 'done' : 'pending';
    },
    effects: ({ world }) => world.policySaves.size,
  }),
);
