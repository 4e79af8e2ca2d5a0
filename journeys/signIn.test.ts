import { expect, test } from 'vitest';

import { startPhone } from './phone';

const phone = startPhone();
const signInScreen = () => phone.page.getByRole('heading', { name: '手机号登录' });

test('a member stays signed in over a restart, until the server ends the session', async () => {
  await signInScreen().waitFor();
  await phone.signIn();
  await phone.page.getByRole('tab', { name: '我的' }).waitFor();
  await phone.restart();
  await phone.page.getByRole('tab', { name: '我的' }).waitFor();

  const { accounts, sessions } = phone.sandbox.world;
  sessions.closeAllOf(accounts.lin);
  await phone.restart();
  await signInScreen().waitFor();
  expect(phone.sandbox.log.filter(({ route }) => route === 'GET /auth/me')).toHaveLength(3);
});
