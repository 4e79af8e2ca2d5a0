/*
 * Deletes an account from the settings and loses the reply to the request. After a restart the
 * page finds the request still in progress, and once the world decides it, the app reports the
 * deletion and lets the member sign out.
 */
import { expect, test } from 'vitest';

import { startPhone } from './phone';
import { signInHere } from './signInHere';

const phone = startPhone();
const { world, faults, sent } = phone.sandbox;
const { button, field, text } = phone;

test('a member deletes the account on the stage, and finds the request whose reply was lost', async () => {
  const address = '#ios/settings/account-deletion';
  await phone.restart(address);
  await signInHere(phone, world.accounts.zhou);
  await field('输入 DELETE 确认注销').fill('DELETE');
  await button('核对身份并继续注销').click();
  faults.once('POST /me/account-deletion', { lost: 'after' });
  await button('确认注销').click();
  await text(/^注销未确认完成。/).waitFor();

  await phone.restart(address);
  await text('注销申请正在处理，不代表数据已全部删除。请勿重复提交。').waitFor();
  world.later.decide('account deletion');
  await button('查询注销状态').click();
  await text('账号已注销。本机报名资料清理仍在核对，退出当前账号后会继续清理。').waitFor();
  // Neither the restart nor the status query may submit the deletion a second time.
  expect(sent('POST /me/account-deletion')).toHaveLength(1);
  await button('退出当前账号').click();
  await button('退出当前账号').waitFor({ state: 'hidden' });
});
