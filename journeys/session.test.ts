/*
 * Covers how a session begins, comes back, expires and ends, and what happens to links meanwhile.
 * The tests share one phone and run in order, so a restart finds the session that the steps before
 * it left behind. Sessions are closed in the sandbox's world, behind the app's back, while faults
 * spoil single requests. A second restart often follows, to show that an outcome was stored and
 * not just displayed.
 */
import { expect, test } from 'vitest';

import { startPhone } from './phone';
import { signInHere, signOut } from './signInHere';

const phone = startPhone();
const { button, communitySwitcher, field, heading, tab, text } = phone;
const { faults, log } = phone.sandbox;
const { accounts, sessions, communities, posts } = phone.sandbox.world;
const post = posts.all[0]!;

const signInScreen = () => field('请输入手机号').waitFor();

test('a session comes back, with the community that was chosen last', async () => {
  await phone.signIn();
  // The second community, so that falling back to the first one would be noticed.
  const { name } = communities.of(accounts.lin.id)[1]!;
  await phone.switchCommunity(name);
  await expect.poll(() => communitySwitcher().innerText()).toContain(name);
  await phone.restart();
  await tab('广场').waitFor();
  expect(await communitySwitcher().innerText()).toContain(name);
});

test('without a server the session is kept, and the next try finds it', async () => {
  faults.once('GET /auth/me', { lost: 'before' });
  await phone.restart();
  await text('暂时无法连接。登录信息仍保留在本机，可重试恢复或主动退出。').waitFor();
  await button('重新尝试登录').click();
  await tab('广场').waitFor();

  // A failing server says nothing about the session, so the member may still choose to leave it.
  faults.once('GET /auth/me', { refuse: 503 });
  await phone.restart();
  await button('退出并重新登录').click();
  await signInScreen();
  // Signed out for good: the server answers again, and the old session still mustn't return.
  await phone.restart();
  await signInScreen();
});

test('a refused session ends at the sign-in screen, for good', async () => {
  await phone.signIn();
  sessions.closeAllOf(accounts.lin);
  await phone.restart();
  await signInScreen();
  // A session refused at the start ends without this message, unlike one that expires on an open
  // page.
  expect(await text(/登录已失效/).count()).toBe(0);
});

test('a session that expires in the middle of a page comes back to that page', async () => {
  await phone.signIn();
  await phone.openLink(`posts/${post.id}`);
  await heading(post.title).waitFor();
  sessions.closeAllOf(accounts.lin);
  // Coming to the front is what lets the app notice that its session is gone.
  await phone.setAppState('active');
  await text('登录已失效，请重新验证后继续原操作').waitFor();
  await signInHere(phone, accounts.lin);
  // Nobody opens the link again; the page has to be kept through the sign-in.
  await heading(post.title).waitFor();
});

test('signing out works while the server fails', async () => {
  await phone.signIn();
  // The server never confirms, yet the session must be gone from the phone, also after a restart.
  faults.once('POST /auth/logout', { lost: 'before' });
  await signOut(phone);
  await signInScreen();
  await phone.restart();
  await signInScreen();
});

test('a link that starts the app opens, at once or after the sign-in', async () => {
  await phone.signIn();
  await phone.restart(`posts/${post.id}`);
  await heading(post.title).waitFor();

  await signOut(phone);
  await signInScreen();
  await phone.restart(`posts/${post.id}`);
  // Another member than the one who signed out: the link waits for whoever signs in.
  await signInHere(phone, accounts.chen);
  await heading(post.title).waitFor();
});

test('a link that comes during a slow restore opens after it', async () => {
  await phone.signIn();
  const answer = faults.hold('GET /auth/me');
  // Emptied in place, so the poll below counts just the requests of the restart.
  log.length = 0;
  await phone.restart();
  await text('正在恢复登录状态').waitFor();
  // The request for the session has arrived and is held, so the link surely comes before the
  // restore is done.
  await expect.poll(() => log.length).toBe(1);
  await phone.openLink(`posts/${post.id}`);
  answer();
  await heading(post.title).waitFor();
});
