import { expect, test } from 'vitest';

import { addApplication, APPROVE } from '../src/merchant/testing/invoiceApplication';
import { DECIDE } from '../src/merchant/testing/ownerRefunds';
import { startPhone } from './phone';

const phone = startPhone();
const { button, text } = phone;
const { world, faults, sent } = phone.sandbox;

test('an owner approves an invoice whose reply is lost, sees it issued, and is refused a refund decision', async () => {
  const { invoiceRequestNo } = addApplication(world);
  await phone.signIn();
  await phone.tab('我的').click();
  await button('社群管理').click();
  await button('发票管理').click();
  await button(`查看申请 ${invoiceRequestNo}`).click();
  await phone.waitUntilInSight(`审核原申请：${invoiceRequestNo}`);
  await button('非学历教育服务 · 服务端税率 3.00%').click();
  await phone.page.getByLabel('开票审核说明').fill('抬头与金额已核对');
  faults.once(APPROVE, { lost: 'after' });
  await button('确认审核并提交开票').click();
  await button('确认提交').click();
  await text('原开票结果待核对，请查询原单，不会自动重试').last().waitFor();

  await phone.restart(`#management/${world.communities.reading.id}`);
  await button('发票管理').click();
  await button(`查看申请 ${invoiceRequestNo}`).click();
  await button('刷新开票工作区与原单').click();
  await text('正在读取原开票记录…').waitFor({ state: 'hidden' });
  await text('原单处理中或结果未明，请刷新查询，不会再次提交。').waitFor();
  world.later.decide('merchant invoice');
  await button('刷新开票工作区与原单').click();
  await text(`${invoiceRequestNo} · 已交付发票`).waitFor();
  await text(/^原单处理中/).waitFor({ state: 'hidden' });
  expect(sent(APPROVE)).toHaveLength(1);

  await button('返回社群管理').click();
  await button('退款审核').click();
  await text('课程退钻审核暂未开放。').waitFor();
  await phone.page
    .getByRole('button', { name: /^核对退款/ })
    .last()
    .click();
  await phone.waitUntilInSight(/^原退款单号/);
  await phone.page.getByLabel('审核理由').fill('情况属实');
  await button('确认批准退款').click();
  await button('确认提交').click();
  await text('本次结果尚未确认，请核对原请求，不会自动重提').waitFor();
  await button('查询原审核结果').click();
  await text('暂未查到原审核结果，原请求仍保留；不能据此重新提交。').waitFor();
  expect(sent(DECIDE)).toEqual([]);
});
