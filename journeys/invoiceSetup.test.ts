import { expect, test } from 'vitest';

import { startPhone } from './phone';

const phone = startPhone();
const { button, text } = phone;
const { world, faults, sent } = phone.sandbox;
const SUBMIT = 'POST /invoice-management/communities/{id}/seller-binding';

async function openInvoicing() {
  await phone.tab('我的').click();
  await button('社群管理').click();
  await button('发票管理').click();
}

test('an owner binds the seller, loses the reply, is authorised and switches to automatic invoices', async () => {
  await phone.signIn(world.accounts.chen);
  await phone.switchCommunity('山野徒步社');
  await openInvoicing();
  await button('申请开票主体绑定').click();
  faults.once(SUBMIT, { lost: 'after' });
  await button('核对主体并提交审核').click();
  await button('确认主体并提交').click();
  await text('结果暂未确认，请查询或继续原申请，不要重复提交').waitFor();
  await button('查询原申请').click();
  await text('平台审核中').waitFor();
  expect(await button('核对主体并提交审核').isDisabled()).toBe(true);

  world.later.decide('invoice seller review');
  await phone.restart();
  await openInvoicing();
  await button('开票主体绑定').click();
  await text('等待经营主体完成微信授权').waitFor();
  await text('有原申请记录待核对；本页只查询，不重新提交或删除原记录。').waitFor();
  world.later.decide('invoice authorization');
  await button('查询绑定进度').click();
  await text('开票条件已就绪').waitFor();
  await button('返回发票管理').click();

  await button('开票授权状态').click();
  await button('同步开票授权状态').click();
  await button('确认同步').click();
  await text('同步结果已确认；不代表已开具发票。').waitFor();
  await button('返回发票管理').click();

  await button('开票政策').click();
  await phone.page.getByRole('radio', { name: '申请后自动开票' }).click();
  await button('保存开票政策').click();
  await button('确认保存').click();
  await text('开票政策已保存并核对当前版本。').waitFor();
  await button('取消编辑').click();
  await text('处理方式：申请后按服务端规则处理').waitFor();
  expect(sent(SUBMIT)).toHaveLength(1);
});
