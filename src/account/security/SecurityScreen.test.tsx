import { render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import type { Fault } from '../../../sandbox/faults';
import { ownView } from '../../../sandbox/world/accounts';
import { isEnabled, press, type } from '../../core/testing/hands';
import { connectSandbox } from '../../core/testing/sandbox';
import { watchSessionExpiry } from '../../core/testing/watchSessionExpiry';
import { SecurityScreen } from './SecurityScreen';

const [READ, WRITE] = ['GET /auth/me', 'POST /auth/password/setup'];
const [NEW_FIELD, NEW_PASSWORD] = ['新密码至少10位，包含三类字符', 'Xinde-2027'];
const LOCKED = '密码修改结果尚未确认，请勿重复修改；退出后用短信或新密码重新登录核验';
const typed = () => screen.getByPlaceholderText<HTMLInputElement>(NEW_FIELD).value;

async function open(who: 'lin' | 'zhou' = 'lin') {
  const sandbox = connectSandbox();
  const account = sandbox.world.accounts[who];
  const heard = { onUserUpdated: vi.fn(), onLogout: vi.fn(), navigate: vi.fn() };
  const expired = watchSessionExpiry();
  render(<SecurityScreen token={await sandbox.signIn(account)} user={ownView(account)} {...heard} />);
  if (account.password) type('当前密码', account.password);
  type(NEW_FIELD, NEW_PASSWORD);
  return { ...sandbox, ...heard, account, expired };
}

test('a first password needs ten characters and no earlier one', async () => {
  const { sent, onUserUpdated, faults } = await open('zhou');
  // The server needn't say that there is none.
  faults.once(READ, { change: 'passwordConfigured', to: undefined });
  type(NEW_FIELD, NEW_PASSWORD.slice(1));
  expect(isEnabled('启用密码登录')).toBe(false);
  type(NEW_FIELD, NEW_PASSWORD);
  await press('启用密码登录');
  await screen.findByText('密码已安全更新，其他设备登录已退出');
  expect(sent(WRITE).map(({ body }) => body)).toEqual([{ password: NEW_PASSWORD }]);
  expect(onUserUpdated).toHaveBeenCalledWith(expect.objectContaining({ passwordConfigured: true }));
  expect(typed()).toBe('');
});

test.each<[string, Fault, string, number]>([
  [READ, { change: 'passwordConfigured', to: false }, '账号安全状态已变化，请重新进入后操作', 0],
  [READ, { refuse: 401 }, '登录已过期，请重新登录', 1],
  [WRITE, { refuse: 401 }, '密码校验未通过或登录已失效，请核对当前密码或重新登录。', 0],
  [WRITE, { refuse: 422 }, '登录凭证保存失败', 0],
])('after %s with %j the form stays usable', async (route, fault, sentence, signOuts) => {
  const { faults, expired, account } = await open();
  faults.once(route, fault);
  await press('更新密码');
  await screen.findByText(sentence);
  expect(expired).toHaveBeenCalledTimes(signOuts);
  expect([typed(), isEnabled('更新密码'), account.password]).toEqual([NEW_PASSWORD, true, 'Zhuzi-2026']);
});

test.each<[string, Fault]>([
  [WRITE, { lost: 'after' }],
  [WRITE, { refuse: 429 }],
  [WRITE, { change: 'configured', to: 1 }],
  [WRITE, { change: 'user.passwordConfigured', to: false }],
  [READ, { refuse: 401 }],
])('an outcome that %s with %j leaves open locks the form', async (route, fault) => {
  const { faults, sent, expired, onUserUpdated, onLogout } = await open();
  // The read before the write goes well.
  faults.once(READ, { late: 0 });
  faults.once(route, fault);
  await press('更新密码');
  await screen.findByText(LOCKED);
  type(NEW_FIELD, NEW_PASSWORD);
  expect([typed(), isEnabled('更新密码'), sent(WRITE).length]).toEqual(['', false, 1]);
  expect([expired.mock.calls, onUserUpdated.mock.calls]).toEqual([[], []]);
  await press('退出并重新登录核验');
  expect(onLogout).toHaveBeenCalled();
});
