import { beforeEach, expect, test, vi } from 'vitest';

import { connectSandbox } from '../../core/testing/sandbox';
import { loadAccessToken, loadCurrentCommunityId } from '../../core/session/sessionStorage';
import { pushPhone } from '../../platform/push.node';
import { createMemoryStore, setSecureStore } from '../../platform/secureStore.node';
import type { Account } from '../../../sandbox/world/accounts';
import { ownView } from '../../../sandbox/world/accounts';
import { createSession, type Session } from './createSession';

const context = 'GET /account/access-context';
const failure = '暂时无法连接。登录信息仍保留在本机，可重试恢复或主动退出。';

let sandbox: ReturnType<typeof connectSandbox>;
let session: Session;

beforeEach(() => {
  setSecureStore(createMemoryStore());
  sandbox = connectSandbox();
  session = createSession();
  return () => session.stop();
});

/** As the sign-in screen does it: the token is stored, then handed over. */
async function signInAs(account: Account): Promise<void> {
  const accessToken = await sandbox.signIn(account);
  await session.authenticated({ accessToken, user: ownView(account) });
}

const communityOnShow = () => session.getSnapshot().access?.currentCommunity?.name;
const sent = () => sandbox.log.map(({ route }) => route);

test('a stored session comes back with the community it left', async () => {
  const { accounts, communities } = sandbox.world;
  await signInAs(accounts.lin);
  expect(communityOnShow()).toBe('城南读书会');
  await session.community.selectCommunity(communities.hiking.id);
  session.stop();

  session = createSession();
  expect(session.getSnapshot().booting).toBe(true);
  await session.restore();
  expect(session.getSnapshot()).toMatchObject({
    booting: false,
    bootError: '',
    user: { id: accounts.lin.id },
  });
  expect(communityOnShow()).toBe('山野徒步社');
});

test('a member of nothing comes in at every start', async () => {
  const { accounts, communities } = sandbox.world;
  for (const community of communities.of(accounts.zhou.id)) community.members = [];
  await sandbox.signIn(accounts.zhou);
  await session.restore();
  expect(session.getSnapshot()).toMatchObject({
    bootError: '',
    access: { currentCommunity: null, communities: [] },
  });
});

test.each([
  ['nothing is stored', null, '', false],
  ['the server refuses the token', { refuse: 401 }, '', false],
  ['the server is out of reach', { lost: 'before' }, failure, true],
  ['the server fails', { refuse: 500 }, failure, true],
  ['the context is for somebody else', { change: 'userId', to: 'wei' }, failure, true],
] as const)('no session when %s', async (_, fault, bootError, kept) => {
  if (fault) {
    await sandbox.signIn();
    sandbox.faults.once(context, fault);
  }
  await session.restore();
  expect(session.getSnapshot()).toMatchObject({ booting: false, bootError, token: null, user: null });
  expect(Boolean(await loadAccessToken())).toBe(kept);
  if (!kept) return;

  await session.restore();
  expect(session.getSnapshot()).toMatchObject({ bootError: '', user: { id: sandbox.world.accounts.lin.id } });
});

test('from the failed start the user can sign out without a server', async () => {
  await sandbox.signIn();
  sandbox.faults.once('GET /auth/me', { lost: 'before' });
  await session.restore();
  await session.logout();
  expect([session.getSnapshot().bootError, await loadAccessToken()]).toEqual(['', null]);
});

test('a late answer for one account never shows its communities to the next', async () => {
  const { lin, zhou } = sandbox.world.accounts;
  const answer = sandbox.faults.hold(context);
  const first = signInAs(lin);
  await vi.waitFor(() => expect(sent()).toContain(context));
  await session.logout();
  await signInAs(zhou);
  const shown = session.getSnapshot().access;
  answer();
  await first;
  expect(session.getSnapshot()).toMatchObject({ user: { id: zhou.id }, access: shown });
  expect(shown?.userId).toBe(zhou.id);
  expect(await loadCurrentCommunityId(lin.id)).toBeNull();
});

test('signing out goes on when the server fails, and forgets everything here', async () => {
  Object.assign(pushPhone, { physical: true, permission: true });
  await signInAs(sandbox.world.accounts.lin);
  await vi.waitFor(() => expect(sent()).toContain('POST /me/push-devices'));
  session.show({ screen: 'settings' });
  session.showBanner('只给林小满看');
  sandbox.log.length = 0;
  sandbox.faults.once('DELETE /me/push-devices/{id}', { refuse: 500 });
  sandbox.faults.once('POST /auth/logout', { lost: 'before' });
  await Promise.all([session.logout(), session.logout()]);
  expect(sent()).toEqual(['DELETE /me/push-devices/{id}', 'POST /auth/logout']);
  expect(session.getSnapshot()).toMatchObject({
    token: null,
    user: null,
    access: null,
    route: { screen: 'plaza' },
    banner: '',
  });
  expect(await loadAccessToken()).toBeNull();
});

test('a push registration on its way cannot outlive the sign-out', async () => {
  Object.assign(pushPhone, { physical: true, permission: true });
  const answer = sandbox.faults.hold('POST /me/push-devices');
  await signInAs(sandbox.world.accounts.lin);
  await vi.waitFor(() => expect(sent()).toContain('POST /me/push-devices'));
  const signedOut = session.logout();
  answer();
  await signedOut;
  expect(sandbox.world.pushDevices.of(sandbox.world.accounts.lin.id)).toMatchObject([{ active: false }]);
});

test('an expired session returns to its page for the same user, and to the plaza for another', async () => {
  const { lin, chen } = sandbox.world.accounts;
  for (const [next, screen] of [
    [lin, 'settings'],
    [chen, 'plaza'],
  ] as const) {
    await signInAs(lin);
    session.show({ screen: 'settings' });
    sandbox.world.sessions.closeAllOf(lin);
    await session.refreshInForeground();
    await vi.waitFor(() => expect(session.getSnapshot().token).toBeNull());
    expect(session.getSnapshot().initialMessage).toBe('登录已失效，请重新验证后继续原操作');
    expect(await loadAccessToken()).toBeNull();
    await signInAs(next);
    expect(session.getSnapshot()).toMatchObject({ route: { screen }, initialMessage: '' });
    await session.logout();
  }
});

test('an expiry that could not be cleaned up is told again by the next refused request', async () => {
  await signInAs(sandbox.world.accounts.lin);
  const store = createMemoryStore();
  setSecureStore({ ...store, remove: () => Promise.reject(new Error('locked')) });
  sandbox.world.sessions.closeAllOf(sandbox.world.accounts.lin);
  await session.community.refreshAccessContext().catch(() => undefined);
  await vi.waitFor(() => expect(session.getSnapshot().initialMessage).toBe('登录信息暂时无法清理，请重试'));
  expect(session.getSnapshot().token).not.toBeNull();
});

test('a link waits for the session: the newest opens after the restore or the next sign-in', async () => {
  const post = { screen: 'postDetail', entityId: 'p1' } as const;
  const restoring = session.restore();
  await session.openIncomingRoute({ screen: 'account' });
  await session.openIncomingRoute(post);
  await restoring;
  expect(session.getSnapshot().route.screen).toBe('plaza');
  await signInAs(sandbox.world.accounts.lin);
  expect(session.getSnapshot().route).toEqual(post);

  session.stop();
  session = createSession();
  const again = session.restore();
  await session.openIncomingRoute(post);
  await session.openIncomingRoute({ screen: 'redemption' });
  await again;
  expect(session.getSnapshot().route).toEqual(post);
});

test('what waited for the sign-in stays away from a member who has gone elsewhere meanwhile', async () => {
  await session.openIncomingRoute({ screen: 'postDetail', entityId: 'p1' });
  const answer = sandbox.faults.hold(context);
  const signedIn = signInAs(sandbox.world.accounts.lin);
  await vi.waitFor(() => expect(sent()).toContain(context));
  session.show({ screen: 'search' });
  answer();
  await signedIn;
  expect(session.getSnapshot().route).toEqual({ screen: 'search' });
});

test('a link that brings the app to the front opens, though the app looks around at the same time', async () => {
  await signInAs(sandbox.world.accounts.lin);
  const opened = session.openIncomingRoute({ screen: 'author', entityId: 'a' });
  await Promise.all([opened, session.refreshInForeground()]);
  expect(session.getSnapshot().route.screen).toBe('author');

  sandbox.faults.once(context, { refuse: 403 });
  await session.openIncomingRoute({ screen: 'search' });
  expect(session.getSnapshot().route.screen).toBe('author');
});
