import { expect, test, vi } from 'vitest';

import { routes } from '../../../sandbox/route';
import { createSandbox } from '../../../sandbox/sandbox';
import { securePostDraftStorage as storage } from '../../core/session/sessionStorage';
import { type Life, surviveCrashes } from '../../core/testing/crashes';
import {
  type ContributionBody,
  type ContributionDraft,
  contributionDraftKey,
  contributionPendingMessage,
} from './contributionDraft';
import {
  type ContributionDraftGuardOptions,
  createContributionDraftGuard,
} from './createContributionDraftGuard';

const idOf = (digit: number) => `0000000${digit}-0000-4000-8000-000000000000`;
const ids = { accountId: idOf(1), communityId: idOf(2), periodId: idOf(3) };
const draft: ContributionDraft = {
  type: 'sale',
  description: ' 整理了书单 ',
  evidenceUrl: '见置顶图文',
  proposedPoints: '1000000',
};
const recordOf = (body: object) => ({
  ...body,
  id: idOf(4),
  communityId: ids.communityId,
  contributorUserId: ids.accountId,
  status: 'submitted',
});
const guardWith = (options: Partial<ContributionDraftGuardOptions> = {}) =>
  createContributionDraftGuard({ ...ids, storage, isCurrent: () => true, ...options });

test.each([
  { proposedPoints: '0100' },
  { proposedPoints: '1000001' },
  { description: ' 只有四字 ' },
  { evidenceUrl: '' },
])('a draft with %o is kept but not previewed', async (change) => {
  const guard = guardWith();
  await guard.save({ ...draft, ...change });
  await expect(guard.prepare()).rejects.toThrow('说明和证据至少填写5个字，积分应为1至1000000的整数');
  expect(await guard.restore()).toMatchObject({ phase: 'draft', draft: change });
});

test.each([
  { version: 2 },
  { accountId: idOf(9) },
  { extra: 1 },
  { phase: 'confirmed' },
  { receiptId: idOf(4) },
])('a stored record with %o blocks and stays', async (change) => {
  const guard = guardWith();
  const text = JSON.stringify({ ...(await guard.save(draft)), ...change });
  await storage.write(contributionDraftKey(ids), text);
  await expect(guard.save(draft)).rejects.toThrow('本机贡献记录无法核对');
  await expect(guard.discard()).rejects.toThrow('本机贡献记录无法核对');
  expect(await storage.read(contributionDraftKey(ids))).toBe(text);
});

test('two guards of one period exclude each other, and neither submits without a port', async () => {
  const saving = guardWith().save(draft);
  await expect(guardWith().discard()).rejects.toThrow('正在处理贡献草稿，请勿重复点击');
  await saving;
  await guardWith().prepare();
  await expect(guardWith().submit()).rejects.toThrow('提交暂未开放，草稿已保存在本机');
});

test('a submission stays pending until the server shows exactly its record', async () => {
  let made = {};
  let points = 1;
  const submit = vi.fn(async (body: ContributionBody) => (made = recordOf(body)));
  const guard = guardWith({
    port: {
      authorize: async () => true,
      submit,
      findOriginal: async () => ({ ...made, proposedPoints: points }),
    },
  });
  await guard.save(draft).then(guard.prepare);
  for (const operation of [guard.submit, guard.submit, guard.discard, guard.recover]) {
    await expect(operation()).rejects.toThrow(contributionPendingMessage);
  }
  points = 1_000_000;
  expect(await guard.recover()).toMatchObject({ phase: 'confirmed', receiptId: idOf(4) });
  expect(submit).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ description: '整理了书单' }));
});

test('a member who leaves just before the submission keeps a draft', async () => {
  let isHere = true;
  const submit = vi.fn();
  const write = (key: string, text: string) => {
    isHere &&= !text.includes('pending');
    return storage.write(key, text);
  };
  const guard = guardWith({
    storage: { ...storage, write },
    isCurrent: () => isHere,
    port: { authorize: async () => true, submit, findOriginal: submit },
  });
  await guard.save(draft).then(guard.prepare);
  await expect(guard.submit()).rejects.toThrow('账号或社群已变化');
  expect(submit).not.toHaveBeenCalled();
  expect((await guardWith().restore())?.phase).toBe('review');
});

async function guardIn({ token }: Life) {
  const { apiRequest } = await import('../../core/api');
  const { securePostDraftStorage } = await import('../../core/session/sessionStorage');
  return (await import('./createContributionDraftGuard')).createContributionDraftGuard({
    ...ids,
    storage: securePostDraftStorage,
    isCurrent: () => true,
    port: {
      authorize: async () => true,
      submit: (body) => apiRequest('/claims', { method: 'POST', body: JSON.stringify(body) }, token),
      findOriginal: () => apiRequest('/claims', {}, token),
    },
  });
}

test('a submission survives a crash anywhere', () => {
  const claims = new WeakMap<object, object[]>();
  const claimsIn = (world: object) => claims.get(world) ?? [];
  const claimRoutes = routes({
    'POST /claims'({ body }, world) {
      claims.set(world, [...claimsIn(world), recordOf(body)]);
      return recordOf(body);
    },
    'GET /claims': (_, world) => claimsIn(world)[0],
  });
  return surviveCrashes({
    sandbox: () => createSandbox({ routes: claimRoutes }),
    async write(life) {
      const guard = await guardIn(life);
      await guard.save(draft).then(guard.prepare).then(guard.submit);
    },
    async restart(life) {
      const phase = (await (await guardIn(life)).restore())?.phase;
      if (phase === 'confirmed') return 'done';
      return phase === 'pending' ? 'pending' : 'nothing';
    },
    effects: ({ world }) => claimsIn(world).length,
  });
}, 60_000);
