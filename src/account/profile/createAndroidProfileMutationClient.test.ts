import { expect, test, vi } from 'vitest';

import { apiRequest } from '../../core/api';
import { connectSandbox } from '../../core/testing/sandbox';
import { createAndroidProfileMutationClient } from './createAndroidProfileMutationClient';
import { verifyProfileAvatarUrl } from './profileRules';

const UNCONFIRMED = '资料保存结果尚未确认，请刷新原资料后核对';

async function open() {
  const sandbox = connectSandbox();
  const { lin } = sandbox.world.accounts;
  const screen = { isThere: true };
  const onSessionExpired = vi.fn();
  const client = createAndroidProfileMutationClient({
    accountId: lin.id,
    token: await sandbox.signIn(),
    request: apiRequest,
    isCurrent: () => screen.isThere,
    onSessionExpired,
  });
  return { ...sandbox, lin, screen, onSessionExpired, client };
}

test('a save sends the trimmed texts once, and a second one beside it is refused', async () => {
  const { client, sent } = await open();
  const first = client.save(`\u3000${'满'.repeat(64)} `, ' ');
  await expect(client.save('另一个', '')).rejects.toThrow('正在保存资料，请勿重复提交');
  expect(await first).toMatchObject({ nickname: '满'.repeat(64), bio: '' });
  expect(sent('PATCH /auth/me').map(({ body }) => body)).toEqual([{ nickname: '满'.repeat(64), bio: '' }]);
});

test.each([
  [' ', ''],
  ['满'.repeat(65), ''],
  ['小满', '字'.repeat(501)],
])('texts out of bounds are not sent (%#)', async (nickname, bio) => {
  const { client, log } = await open();
  await expect(client.save(nickname, bio)).rejects.toThrow('昵称需1至64字，个人简介最多500字');
  expect(log).toEqual([]);
});

test.each([
  ['GET /auth/me', 'id', '资料账号与当前登录不一致，请重新进入', 0],
  ['PATCH /auth/me', 'nickname', UNCONFIRMED, 1],
  ['PATCH /auth/me', 'bio', UNCONFIRMED, 1],
  ['PATCH /auth/me', 'avatarUrl', UNCONFIRMED, 1],
])('%s with another %s confirms nothing', async (route, change, sentence, writes) => {
  const { client, faults, sent, lin } = await open();
  faults.once(route, { change, to: 'other' });
  await expect(client.save('小满', '种菜', lin.avatarUrl!)).rejects.toThrow(sentence);
  expect(sent('PATCH /auth/me')).toHaveLength(writes);
});

test('the read after the write must show it too', async () => {
  const { client, faults, lin } = await open();
  const answer = faults.hold('PATCH /auth/me');
  const saving = client.save('小满', '');
  await vi.waitFor(() => expect(lin.nickname).toBe('小满'));
  lin.nickname = '别处改的';
  answer();
  await expect(saving).rejects.toThrow(UNCONFIRMED);
});

test.each([true, false])('a 401 is reported only by a screen that is still there: %s', async (isThere) => {
  const { client, faults, screen, onSessionExpired } = await open();
  faults.once('GET /auth/me', { refuse: 401 });
  const reading = client.read();
  screen.isThere = isThere;
  await expect(reading).rejects.toMatchObject({ status: 401 });
  expect(onSessionExpired).toHaveBeenCalledTimes(isThere ? 1 : 0);
});

test('an avatar is a plain HTTPS address or a path', () => {
  for (const good of ['/uploads/A.png', 'https://Files.example:8443/a@b?c']) {
    expect(verifyProfileAvatarUrl(good)).toBe(good);
  }
  const addresses = ['//a.example/b', 'http://a.example/b', 'https://@a.example/b', 'https://a.example/b#c'];
  for (const bad of [...addresses, '', '/a b', `/${'a'.repeat(2000)}`]) {
    expect(() => verifyProfileAvatarUrl(bad), bad).toThrow('头像引用无效，请重新选择图片');
  }
});
