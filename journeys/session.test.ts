import { expect, test } from 'vitest';

import { PRODUCTION_WEB_ORIGIN } from '../src/core/settings';
import { startPhone } from './phone';
import { signInHere, signOut } from './signInHere';

const phone = startPhone();
const { accounts, sessions, communities, posts } = phone.sandbox.world;
const [post] = posts.all;
const { faults, log } = phone.sandbox;

const see = (text: string) => phone.page.getByText(text).filter({ visible: true }).first().waitFor();
const press = (name: string) => phone.page.getByRole('button', { name }).click();
const signInScreen = () => phone.page.getByPlaceholder('请输入手机号').waitFor();
const shell = () => phone.page.getByTestId('tab-plaza').waitFor();
const openLink = (url: string) => phone.page.evaluate((to) => window.device!.openLink(to), url);
const title = () => phone.page.getByRole('heading', { name: post!.title });
const currentCommunity = () => phone.page.getByTestId('community-switcher-trigger').innerText();
const unreachable = '暂时无法连接。登录信息仍保留在本机，可重试恢复或主动退出。';

test('a session comes back, with the community that was chosen last', async () => {
  await phone.signIn(accounts.lin);
  const [, other] = communities.of(accounts.lin.id);
  await phone.page.getByTestId('community-switcher-trigger').click();
  await phone.page.getByRole('button', { name: other!.name }).click();
  await expect.poll(currentCommunity).toContain(other!.name);
  await phone.restart();
  await shell();
  expect(await currentCommunity()).toContain(other!.name);
});

test('without a server the session is kept, and the next try finds it', async () => {
  faults.once('GET /auth/me', { lost: 'before' });
  await phone.restart();
  await see(unreachable);
  await press('重新尝试登录');
  await shell();

  faults.once('GET /auth/me', { refuse: 503 });
  await phone.restart();
  await press('退出并重新登录');
  await signInScreen();
  await phone.restart();
  await signInScreen();
});

test('a refused session ends at the sign-in screen, for good', async () => {
  await phone.signIn(accounts.lin);
  sessions.closeAllOf(accounts.lin);
  await phone.restart();
  await signInScreen();
  expect(await phone.page.getByText('登录已失效').count()).toBe(0);
});

test('a session that expires in the middle of a page comes back to that page', async () => {
  await phone.signIn(accounts.lin);
  await shell();
  await openLink(`zentrova://posts/${post!.id}`);
  await title().waitFor();
  sessions.closeAllOf(accounts.lin);
  await phone.page.evaluate(() => window.device!.setAppState('active'));
  await see('登录已失效，请重新验证后继续原操作');
  await signInHere(phone, accounts.lin);
  await title().waitFor();
});

test('signing out works while the server fails', async () => {
  await phone.signIn(accounts.lin);
  faults.once('POST /auth/logout', { lost: 'before' });
  await signOut(phone);
  await signInScreen();
  await phone.restart();
  await signInScreen();
});

test('a link that starts the app opens, at once or after the sign-in', async () => {
  await phone.signIn(accounts.lin);
  await shell();
  const start = () => phone.page.goto(`${PRODUCTION_WEB_ORIGIN}/posts/${post!.id}`);
  await start();
  await title().waitFor();

  await signOut(phone);
  await signInScreen();
  await start();
  await signInHere(phone, accounts.chen);
  await title().waitFor();
});

test('a link that comes during a slow restore opens after it', async () => {
  await phone.signIn(accounts.lin);
  let answer = () => {};
  faults.once('GET /auth/me', { late: new Promise<void>((resolve) => (answer = resolve)) });
  log.length = 0;
  await phone.restart();
  await see('正在恢复登录状态');
  await expect.poll(() => log.length).toBe(1);
  await openLink(`zentrova://posts/${post!.id}`);
  answer();
  await title().waitFor();
});
