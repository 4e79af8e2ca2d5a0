import { expect, test } from 'vitest';

import { startPhone } from './phone';

const phone = startPhone();
const press = (name: string) => phone.page.getByRole('button', { name }).click();
const type = (placeholder: string, text: string) => phone.page.getByPlaceholder(placeholder).fill(text);
const isSignedIn = () => phone.page.getByRole('tab', { name: '我的' }).waitFor();

async function agreeAsHuman() {
  await phone.page.getByRole('checkbox').click();
  await press('开始 ZTV 智能验证');
  await phone.page.getByText('✓ ZTV 智能验证已完成').waitFor();
}

test('a newcomer joins with a phone number, sets a password there and signs in with it', async () => {
  const { page, sandbox } = phone;
  await type('请输入手机号', '13900001234');
  await agreeAsHuman();
  await type('新用户昵称（可选）', '阿青');
  await press('获取验证码');
  await page.getByText('开发验证码已自动填入：1234').waitFor();
  await press('登录并进入');
  await isSignedIn();

  const account = sandbox.world.accounts.byPhone('13900001234')!;
  expect(account.nickname).toBe('阿青');
  sandbox.world.sessions.closeAllOf(account);
  await phone.restart();

  await phone.page.getByRole('tab', { name: 'Zentrova通行证登录' }).click();
  await press('忘记密码？使用手机号重置');
  await type('请输入手机号', account.phone);
  await agreeAsHuman();
  await press('获取重置验证码');
  await type('4 位验证码', '1234');
  await type('10至128位，包含三类字符', 'Qingcao-2027');
  await type('再次输入新密码', 'Qingcao-2027');
  await press('验证并重置密码');
  await phone.page.getByText('密码已重置，请使用Zentrova通行证和新密码登录').waitFor();

  await type('Zentrova通行证，例如 ZTV1001', account.publicId.toLowerCase());
  await type('登录密码', 'Qingcao-2027');
  await agreeAsHuman();
  await press('安全登录');
  await isSignedIn();
});
