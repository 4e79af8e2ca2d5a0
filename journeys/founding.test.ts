import { expect, test } from 'vitest';

import { startPhone } from './phone';
import { commonSteps } from './steps';

const phone = startPhone();
const { foundCommunity } = commonSteps(phone);
const { button, field, tab, text } = phone;

test('a member creates a community, enters it, and has the account deleted though the reply is lost', async () => {
  const { world, faults, sent } = phone.sandbox;
  await phone.signIn(world.accounts.zhou);

  await foundCommunity('河边夜跑团', '每周三晚上，沿河五公里。');
  await button('进入我的社群').click();
  await text(/^共 0 条内容$/).waitFor();
  await text('每周三晚上，沿河五公里。').waitFor();
  expect(sent('POST /communities')).toHaveLength(1);
  world.later.decide('community review');

  async function openDeletion() {
    await tab('我的').click();
    await button(/设置/).last().click();
    await button(/注销账号/).click();
  }
  await openDeletion();
  await field('输入 DELETE 确认注销').fill('DELETE');
  await button('核对身份并继续注销').click();
  faults.once('POST /me/account-deletion', { lost: 'after' });
  await button('确认注销').click();
  await text('注销未确认完成，请查询原申请状态或联系平台核验。不会自动重发申请。').waitFor();

  await phone.restart();
  await openDeletion();
  await text('注销申请正在处理，不代表数据已全部删除。请勿重复提交。').waitFor();
  world.later.decide('account deletion');
  await button('查询注销状态').click();
  await text('账号已注销，请退出当前账号。').waitFor();
  expect(sent('POST /me/account-deletion')).toHaveLength(1);
  await button('退出当前账号').click();
  await tab('我的').waitFor({ state: 'hidden' });
});
