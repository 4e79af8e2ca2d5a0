import { beforeEach, describe, expect, test, vi } from 'vitest';

import { ownView } from '../../sandbox/world/accounts';
import { pressDialogButton } from '../core/testing/pressDialogButton';
import { connectSandbox } from '../core/testing/sandbox';
import type { Route } from '../navigation/routes';
import { openDialog } from '../platform/dialogs';
import { receiveUrl } from '../platform/links.node';
import { keyboard, setKeyboard } from '../platform/keyboard.node';
import { createMemoryStore, setSecureStore } from '../platform/secureStore.node';
import { createShell, parentNavigation, type ShellOperations } from './createShell';
import { connectPhone } from './session/connectPhone';
import { createSession, type Session } from './session/createSession';

let sandbox: ReturnType<typeof connectSandbox>;
let session: Session;
let shell: ShellOperations;

beforeEach(async () => {
  setSecureStore(createMemoryStore());
  sandbox = connectSandbox();
  session = createSession();
  shell = createShell(session);
  const { lin } = sandbox.world.accounts;
  await session.authenticated({ accessToken: await sandbox.signIn(lin), user: ownView(lin) });
  return () => session.stop();
});

const route = () => session.getSnapshot().route;
const goTo = async (...place: Parameters<ShellOperations['navigate']>) => {
  shell.navigate(...place);
  await vi.waitFor(() => expect(route().screen).toBe(place[0]));
};
const unsavedEdits = () => shell.navigation.register({ screen: 'settings', dirty: () => true, discard() {} });

test('a closed screen leaves the user where they are, with a notice until the next move', async () => {
  shell.navigate('redemption');
  expect(session.getSnapshot()).toMatchObject({
    route: { screen: 'plaza' },
    banner: '当前候选版本已关闭支付、资产、订单和商户交易功能。',
  });
  await goTo('diamonds');
  expect(session.getSnapshot().banner).toBe('');
});

test('back walks the history, then up, and at last out of the app', async () => {
  const exit = vi.fn();
  await goTo('search');
  await goTo('postDetail', 'p');
  shell.back(exit);
  await vi.waitFor(() => expect(route().screen).toBe('search'));
  shell.back(exit);
  await vi.waitFor(() => expect(route().screen).toBe('plaza'));
  expect(shell.back(exit)).toBe(false);

  // From a link there is no history.
  await session.openIncomingRoute({ screen: 'courseLesson', entityId: 'c|l' });
  shell.back(exit);
  await vi.waitFor(() => expect(route()).toEqual({ screen: 'courseDetail', entityId: 'c' }));
});

test.each<[Route, Route | null]>([
  [{ screen: 'plaza' }, null],
  [{ screen: 'communities', entityId: 'books' }, null],
  [{ screen: 'courseLesson' }, { screen: 'plaza' }],
  [{ screen: 'myActivities' }, { screen: 'account' }],
  [{ screen: 'community', entityId: 'c' }, { screen: 'plaza' }],
  [{ screen: 'settings' }, { screen: 'account' }],
])('above %j is %j', (from, parent) => expect(parentNavigation(from)).toEqual(parent));

test('an expired session ends, with its place and its sentence, though a form can’t save its edits', async () => {
  await goTo('settings');
  const keep = () => new Promise(() => {});
  shell.navigation.register({ screen: 'settings', dirty: () => true, discard() {}, keep });
  sandbox.world.sessions.closeAllOf(sandbox.world.accounts.lin);
  await session.refreshInForeground();
  await vi.waitFor(() => expect(session.getSnapshot().token).toBeNull(), 3000);
  expect(session.getSnapshot().initialMessage).toBe('登录已失效，请重新验证后继续原操作');
  const { lin } = sandbox.world.accounts;
  await session.authenticated({ accessToken: await sandbox.signIn(lin), user: ownView(lin) });
  expect(route().screen).toBe('settings');
});

test('a switch of the community asks about unsaved edits, and takes a community page along', async () => {
  const { reading, hiking } = sandbox.world.communities;
  await goTo('settings');
  const remove = unsavedEdits();
  const refused = shell.switchCommunity(hiking.id);
  await vi.waitFor(() => expect(openDialog()).not.toBeNull());
  pressDialogButton('继续编辑');
  expect([await refused, session.getSnapshot().access?.currentCommunity?.communityId]).toEqual([
    false,
    reading.id,
  ]);
  remove();

  await goTo('community', reading.id);
  expect(await shell.switchCommunity(hiking.id)).toBe(true);
  expect(route()).toEqual({ screen: 'community', entityId: hiking.id });
});

test('the keyboard goes when the route changes, and only then', async () => {
  setKeyboard(400);
  session.showBanner('已保存');
  expect(keyboard.topEdge()).toBe(400);
  await goTo('author', 'a');
  expect(keyboard.topEdge()).toBeNull();
});

test('the question about unsaved edits ends with the session', async () => {
  await goTo('settings');
  unsavedEdits();
  shell.navigate('plaza');
  await vi.waitFor(() => expect(openDialog()).not.toBeNull());
  sandbox.world.sessions.closeAllOf(sandbox.world.accounts.lin);
  await session.refreshInForeground();
  await vi.waitFor(() => expect([session.getSnapshot().token, openDialog()]).toEqual([null, null]));
});

test('a link asks before it replaces a form, waits while that is blocked, and gives way to a newer one', async () => {
  const stop = connectPhone(session, shell.openIncomingRoute);
  await goTo('settings');
  const form = { isDirty: true, isBlocked: true };
  shell.navigation.register({
    screen: 'settings',
    dirty: () => form.isDirty,
    blocked: () => form.isBlocked,
    discard: () => (form.isDirty = false),
  });
  for (const place of ['posts/first', 'posts/second']) {
    const reads = sandbox.sent('GET /account/access-context').length;
    receiveUrl(`zentrova://${place}`);
    await vi.waitFor(() => expect(sandbox.sent('GET /account/access-context')).toHaveLength(reads + 1));
  }
  expect([route().screen, openDialog()]).toEqual(['settings', null]);
  form.isBlocked = false;
  await vi.waitFor(() => expect(openDialog()?.title).toBe('有未保存的内容'));
  expect(form.isDirty).toBe(true);
  pressDialogButton('放弃并离开');
  await vi.waitFor(() => expect(route()).toEqual({ screen: 'postDetail', entityId: 'second' }));
  expect([form.isDirty, openDialog()]).toEqual([false, null]);
  stop();
});

describe('a link that waits for a blocked form', () => {
  type Account = Parameters<typeof ownView>[0];
  const signIn = async (account: Account) =>
    session.authenticated({ accessToken: await sandbox.signIn(account), user: ownView(account) });

  async function expire(account: Account) {
    sandbox.world.sessions.closeAllOf(account);
    await session.refreshInForeground();
    await vi.waitFor(() => expect(session.getSnapshot().token).toBeNull());
  }

  let isBlocked: boolean;
  beforeEach(async () => {
    isBlocked = true;
    await goTo('settings');
    const form = { screen: 'settings', dirty: () => true, blocked: () => isBlocked, discard() {} } as const;
    shell.navigation.register(form);
    void shell.openIncomingRoute({ screen: 'postDetail', entityId: 'first' });
    await vi.waitFor(() => expect(sandbox.sent('GET /account/access-context')).toHaveLength(2));
  });

  test('does not outlive it once the member has declined it', async () => {
    const { lin } = sandbox.world.accounts;
    isBlocked = false;
    await vi.waitFor(() => expect(openDialog()).not.toBeNull());
    pressDialogButton('继续编辑');
    await expire(lin);
    await signIn(lin);
    expect(route()).toEqual({ screen: 'settings' });
  });

  test('outlives the session, and opens for the same member', async () => {
    const { lin } = sandbox.world.accounts;
    await expire(lin);
    await signIn(lin);
    expect(route()).toEqual({ screen: 'postDetail', entityId: 'first' });
  });

  test('goes with a member who signs out, and never opens for the next', async () => {
    const { chen } = sandbox.world.accounts;
    await session.logout();
    await signIn(chen);
    session.show({ screen: 'search' });
    await expire(chen);
    await signIn(chen);
    expect(route()).toEqual({ screen: 'search' });
  });
});

test('a link to the page on show asks nothing and leaves what is typed there', async () => {
  await goTo('postDetail', 'first');
  const discard = vi.fn();
  shell.navigation.register({ screen: 'postDetail', dirty: () => true, discard });
  await shell.openIncomingRoute({ screen: 'postDetail', entityId: 'first' });
  expect([openDialog(), discard.mock.calls]).toEqual([null, []]);
});

test('the management opens for who may manage, from the bar and from the account', async () => {
  const { reading, hiking } = sandbox.world.communities;
  shell.openManagement();
  expect(route()).toEqual({ screen: 'management', entityId: reading.id });

  await shell.manageCommunity(hiking.id);
  expect(session.getSnapshot()).toMatchObject({
    route: { screen: 'management', entityId: reading.id },
    banner: '当前社群未授予此账号管理权限。',
  });
  await shell.manageCommunity(reading.id);
  expect(session.getSnapshot()).toMatchObject({ route: { entityId: reading.id }, banner: '' });

  await goTo('account');
  const answer = sandbox.faults.hold('GET /account/access-context');
  const opening = shell.manageCommunity(reading.id);
  await goTo('publish');
  answer();
  await opening;
  expect(session.getSnapshot()).toMatchObject({ route: { screen: 'publish' }, banner: '' });

  sandbox.faults.once('GET /account/access-context', { refuse: 403 });
  await shell.manageCommunity(reading.id);
  expect(session.getSnapshot().banner).toBe('暂时无法确认社群管理权限，请刷新后重试。');
});
