import { expect, test } from 'vitest';

import { securePostDraftStorage as storage } from '../../../core/session/sessionStorage';
import { type Life, surviveCrashes } from '../../../core/testing/crashes';
import { connectSandbox } from '../../../core/testing/sandbox';
import { createMemoryStore, setSecureStore } from '../../../platform/secureStore.node';
import { setOpenPaths } from '../../../platform/shutPaths';
import { openProfileRevisionClient } from './openProfileRevisionClient';

const PATCH = 'PATCH /auth/me';

async function open() {
  setOpenPaths(['androidProfileRevisionEnabled']);
  setSecureStore(createMemoryStore());
  const sandbox = connectSandbox();
  const { lin } = sandbox.world.accounts;
  const token = await sandbox.signIn();
  const screen = { isThere: true };
  const client = openProfileRevisionClient({ accountId: lin.id, token, isCurrent: () => screen.isThere });
  const opened = await client.open();
  return { ...sandbox, lin, token, screen, client, opened };
}

test('while the path is shut, the client refuses', async () => {
  const client = openProfileRevisionClient({ accountId: 'a', token: 'b', isCurrent: () => true });
  await expect(client.open()).rejects.toThrow('资料版本保护尚未开放，当前入口不会发送新版保存请求');
});

test('only what has changed is sent, and what is typed meanwhile stays', async () => {
  const { client, opened, faults, sent } = await open();
  await client.edit({ nickname: ' 林小满 ' });
  expect((await client.save()).user).toBeNull();

  await client.edit({ bio: ' 种菜 ' });
  const answer = faults.hold(PATCH);
  const saving = client.save();
  await expect.poll(() => sent(PATCH)).toHaveLength(1);
  await expect(client.review()).rejects.toThrow('正在核对或保存资料，请勿重复操作');
  await client.edit({ nickname: '小满' });
  answer();
  expect((await saving).record).toMatchObject({
    stage: 'confirmed',
    draft: { nickname: '小满', bio: '种菜' },
  });
  expect(sent(PATCH).map(({ body }) => body)).toEqual([
    { bio: '种菜', expectedProfileRevision: opened.baseline.profileRevision },
  ]);
});

test.each([
  [{ refuse: 409, code: 'PROFILE_VERSION_CONFLICT' }, 'conflict', 'conflict'],
  [{ refuse: 400, code: 'PROFILE_REVISION_INVALID' }, 'conflict', 'invalid'],
  [{ refuse: 409, code: 'OTHER' }, 'pending', 'unknown'],
  [{ change: 'nickname', to: '别人' }, 'pending', 'unknown'],
  [{ change: 'id', to: 'someone' }, 'pending', 'unknown'],
])('a save that meets %j blocks the next', async (fault, stage, reason) => {
  const { client, faults } = await open();
  await client.edit({ nickname: '小满' });
  faults.once(PATCH, fault);
  expect(await client.save()).toMatchObject({ user: null, record: { stage, pending: { reason } } });
  await expect(client.save()).rejects.toThrow('原保存结果尚未确认，请先核对，不要重复保存');
});

test('an unknown outcome can not be overruled, and ends when the server shows the change', async () => {
  const { client, faults, lin } = await open();
  await client.edit({ nickname: '小满' });
  faults.once(PATCH, { lost: 'before' });
  await client.save();
  const { record } = await client.review();
  await expect(client.acceptReviewed('server', record.reviewed!)).rejects.toThrow('不能覆盖或重新提交');
  lin.nickname = '小满';
  expect(await client.review()).toMatchObject({ user: { nickname: '小满' }, record: { stage: 'confirmed' } });
});

test('the outcome is stored for a screen that has gone', async () => {
  const { client, faults, screen, sent } = await open();
  await client.edit({ nickname: '小满' });
  const answer = faults.hold(PATCH);
  const saving = client.save();
  await expect.poll(() => sent(PATCH)).toHaveLength(1);
  screen.isThere = false;
  answer();
  await expect(saving).rejects.toThrow('账号或页面已变化，请返回原账号核对资料');
  screen.isThere = true;
  expect((await client.open()).stage).toBe('confirmed');
});

test('an avatar that holds the token is not stored', async () => {
  const { client, token, opened } = await open();
  await expect(client.saveVerifiedAvatar(`/a?t=${token}`)).rejects.toThrow('头像引用无效');
  expect(await client.open()).toEqual(opened);
});

const pending = { revision: 'a'.repeat(64), change: { bio: '' }, reason: 'unknown' };

test.each([
  ['{', '本机资料记录暂时无法读取，原记录已保留'],
  ['[]', '资料记录格式无法确认，原记录已保留'],
  [{ apiOrigin: 'https://other.example' }, '资料记录范围不匹配，原记录已保留'],
  [{ draft: { nickname: 1 } }, '资料内容无法确认，原记录已保留'],
  [{ pending: { ...pending, change: { phone: '' } } }, '原保存记录无法确认，请保留记录并联系管理员'],
  [{ pending }, '原保存版本不匹配，原记录已保留'],
  [{ stage: 'pending' }, '原保存状态无法确认，原记录已保留'],
])('a record with %j blocks and stays as it is', async (damage, sentence) => {
  const { client, opened } = await open();
  const text = typeof damage === 'string' ? damage : JSON.stringify({ ...opened, ...damage });
  await storage.write(client.key, text);
  for (const operation of [client.open, () => client.edit({ bio: '' }), client.save, client.review]) {
    await expect(operation()).rejects.toThrow(sentence);
  }
  expect(await storage.read(client.key)).toBe(text);
});

test('a save survives a crash anywhere', () => {
  async function clientOf({ account, token }: Life) {
    (await import('../../../platform/shutPaths')).setOpenPaths(['androidProfileRevisionEnabled']);
    const fresh = await import('./openProfileRevisionClient');
    return fresh.openProfileRevisionClient({ accountId: account.id, token, isCurrent: () => true });
  }
  return surviveCrashes({
    async write(life) {
      const client = await clientOf(life);
      await client.open();
      await client.edit({ nickname: '小满' });
      await client.save();
    },
    async restart(life) {
      const { stage } = await (await clientOf(life)).open();
      if (stage === 'editing') return 'nothing';
      return stage === 'confirmed' ? 'done' : 'pending';
    },
    effects: ({ sent }) => sent(PATCH).length,
  });
});
