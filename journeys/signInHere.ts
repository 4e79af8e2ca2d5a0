import type { Account } from '../sandbox/world/accounts';
import type { Phone } from './phone';

/** Agrees to the terms and solves the puzzles, of which there are fewer here; verification.test.ts has them all. */
export async function agreeAsHuman({ page, sandbox, button, text }: Phone): Promise<void> {
  Object.assign(sandbox.world.verification.work, { challengeCount: 1, challengeDifficulty: 1 });
  await page.getByRole('checkbox').click();
  await button('开始 ZTV 智能验证').click();
  await text('✓ ZTV 智能验证已完成').waitFor();
}

/** Signs in on the screen that is on show, by phone number, without starting the app anew. */
export async function signInHere(phone: Phone, account: Account): Promise<void> {
  const { button, field, tab, text } = phone;
  await field('请输入手机号').fill(account.phone);
  await agreeAsHuman(phone);
  await button('获取验证码').click();
  await text(/^开发验证码已自动填入/).waitFor();
  await button('登录并进入').click();
  await tab('广场').waitFor();
}

export async function signOut({ tab, button }: Phone): Promise<void> {
  await tab('我的').click();
  await button('设置中心').click();
  await button('退出当前账号').click();
}
