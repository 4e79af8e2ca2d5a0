import { expect, test } from 'vitest';

import { startPhone } from './phone';

const phone = startPhone();
const { heading, tab } = phone;

test('a member stays signed in over a restart, until the server ends the session', async () => {
  await heading('手机号登录').waitFor();
  await phone.signIn();
  await tab('我的').waitFor();
  await phone.restart();
  await tab('我的').waitFor();

  const { accounts, sessions } = phone.sandbox.world;
  sessions.closeAllOf(accounts.lin);
  await phone.restart();
  await heading('手机号登录').waitFor();
  expect(phone.sandbox.sent('GET /auth/me')).toHaveLength(3);
});
