import { expect, test } from 'vitest';

import { startPhone } from './phone';
import { agreeAsHuman } from './signInHere';

const phone = startPhone();
const { button, field, tab, text } = phone;

test('a newcomer joins with a phone number, sets a password there and signs in with it', async () => {
  const { accounts, sessions } = phone.sandbox.world;
  await field('请输入手机号').fill('13900001234');
  await agreeAsHuman(phone);
  await field('新用户昵称（可选）').fill('阿青');
  await button('获取验证码').click();
  await text('开发验证码已自动填入：1234').waitFor();
  await button('登录并进入').click();
  await tab('我的').waitFor();

  const account = accounts.byPhone('13900001234')!;
  expect(account.nickname).toBe('阿青');
  sessions.closeAllOf(account);
  await phone.restart();

  await tab('Zentrova通行证登录').click();
  await button('忘记密码？使用手机号重置').click();
  await field('请输入手机号').fill(account.phone);
  await agreeAsHuman(phone);
  await button('获取重置验证码').click();
  await field('4 位验证码').fill('1234');
  await field('10至128位，包含三类字符').fill('Qingcao-2027');
  await field('再次输入新密码').fill('Qingcao-2027');
  await button('验证并重置密码').click();
  await text('密码已重置，请使用Zentrova通行证和新密码登录').waitFor();

  await field('Zentrova通行证，例如 ZTV1001').fill(account.publicId.toLowerCase());
  await field('登录密码').fill('Qingcao-2027');
  await agreeAsHuman(phone);
  await button('安全登录').click();
  await tab('我的').waitFor();
});
