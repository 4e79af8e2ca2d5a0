import type { Account } from '../sandbox/world/accounts';
import type { Phone } from './phone';

/** Signs in on the screen that is on show, by phone number, without starting the app anew. */
export async function signInHere({ page, sandbox }: Phone, account: Account): Promise<void> {
  Object.assign(sandbox.world.verification.work, { challengeCount: 1, challengeDifficulty: 1 });
  await page.getByPlaceholder('请输入手机号').fill(account.phone);
  await page.getByRole('checkbox').click();
  await page.getByRole('button', { name: '开始 ZTV 智能验证' }).click();
  await page.getByText('✓ ZTV 智能验证已完成').waitFor();
  await page.getByRole('button', { name: '获取验证码' }).click();
  await page.getByText('开发验证码已自动填入').waitFor();
  await page.getByRole('button', { name: '登录并进入' }).click();
  await page.getByTestId('tab-plaza').waitFor();
}

/** By way of the settings, as soon as there are any. */
export async function signOut({ page }: Phone): Promise<void> {
  await page.getByTestId('tab-account').click();
  const settings = page.getByText('设置中心', { exact: true });
  const button = page.getByTestId('settings-logout').filter({ visible: true });
  await settings.or(button).first().waitFor();
  if (!(await button.count())) await settings.click();
  await button.click();
}
