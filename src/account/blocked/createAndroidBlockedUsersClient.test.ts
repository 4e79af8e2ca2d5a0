import { expect, test, vi } from 'vitest';

import { apiRequest } from '../../core/api';
import { connectSandbox } from '../../core/testing/sandbox';
import { createAndroidBlockedUsersClient } from './createAndroidBlockedUsersClient';

const PAGE = 'GET /me/blocked-users/page';
const UNBLOCK = 'DELETE /users/{id}/block';
const LIFTED = '已核对，已解除屏蔽。';
const STILL = '已核对，仍在屏蔽名单中；如需解除，请重新确认。';

async function openList() {
  const sandbox = connectSandbox();
  const token = await sandbox.signIn(sandbox.world.accounts.chen);
  const expireSession = vi.fn();
  const client = createAndroidBlockedUsersClient({
    current: () => true,
    request: (path, options) => apiRequest(path, options, token),
    expireSession,
  });
  await client.refresh();
  const state = client.snapshot;
  const comeBack = () => {
    client.setActive(false);
    client.setActive(true);
    return vi.waitFor(() => expect(state().loading).toBe(false), { interval: 1 });
  };
  return { ...sandbox, client, state, expireSession, comeBack, userId: state().items[0]!.userId };
}

test('the list comes in pages, and a page that fails keeps those before', async () => {
  const { client, state, faults } = await openList();
  faults.once(PAGE, { change: 'pageSize', to: 20 });
  await client.loadMore();
  expect([state().items.length, state().error]).toEqual([10, '屏蔽名单加载失败，请刷新后重试。']);
  await client.loadMore();
  expect([state().items.length, state().hasMore, state().error]).toEqual([12, false, '']);
});

test('only the first answer to the question counts, and nothing loads while it is open', async () => {
  const { client, state, sent, userId } = await openList();
  const declined = client.prepareUnblock(userId)!;
  await client.refresh();
  expect(sent(PAGE)).toHaveLength(1);
  declined.cancel();
  const agreed = client.prepareUnblock(userId)!;
  await declined.confirm();
  expect(sent('DELETE')).toEqual([]);

  const writing = Promise.all([agreed.confirm(), agreed.confirm()]);
  agreed.cancel();
  await writing;
  expect(sent('DELETE')).toHaveLength(1);
  expect(state()).toMatchObject({ total: 11, page: 1, busyUserId: '', message: '已解除屏蔽。' });
});

test.each([
  [UNBLOCK, { lost: 'after' }, LIFTED],
  [UNBLOCK, { refuse: 403 }, STILL],
  [UNBLOCK, { change: 'blocked', to: true }, LIFTED],
  ['GET /me/blocked-users', { answer: '{}' }, LIFTED],
] as const)('after %s with %j only the whole list settles it', async (route, fault, message) => {
  const { client, state, faults, userId } = await openList();
  faults.once(route, fault);
  await client.prepareUnblock(userId)!.confirm();
  expect(state().message).toBe('解除结果尚未确认，请刷新名单核对，勿重复操作。');
  expect(client.prepareUnblock(state().items[1]!.userId)).toBeUndefined();

  faults.once('GET /me/blocked-users', { refuse: 503 });
  await client.refresh();
  expect(state().unknownUserId).toBe(userId);
  await client.refresh();
  expect(state()).toMatchObject({ unknownUserId: '', page: 1, message });
});

test('a reply of success does not count while the whole list still has the member', async () => {
  const { client, state, faults, userId } = await openList();
  faults.once('GET /me/blocked-users', { change: '0.userId', to: userId });
  await client.prepareUnblock(userId)!.confirm();
  expect(state().unknownUserId).toBe(userId);
});

test('a confirmed unblocking stays confirmed when the session ends before the list is read', async () => {
  const { client, state, faults, expireSession, userId } = await openList();
  faults.once(PAGE, { refuse: 401 });
  await client.prepareUnblock(userId)!.confirm();
  expect(state()).toMatchObject({
    items: [],
    unknownUserId: '',
    error: '解除已确认，名单加载失败，请刷新。',
  });
  expect(expireSession).toHaveBeenCalledOnce();
});

test('the background voids an open question, and a write cut short is settled on return', async () => {
  const { client, state, faults, sent, comeBack, userId } = await openList();
  const stale = client.prepareUnblock(userId)!;
  await comeBack();
  await stale.confirm();
  expect(sent('DELETE')).toEqual([]);

  const answer = faults.hold(UNBLOCK);
  const writing = client.prepareUnblock(userId)!.confirm();
  await vi.waitFor(() => expect(sent('DELETE')).toHaveLength(1), { interval: 1 });
  await comeBack();
  answer();
  await writing;
  expect(state()).toMatchObject({ total: 11, unknownUserId: '', message: LIFTED });
});
