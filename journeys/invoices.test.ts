import { expect, test } from 'vitest';

import { startPhone } from './phone';

const phone = startPhone();

test("a member saves an invoice at the second try, and the file is the server's", async () => {
  const { accounts, invoices, storage } = phone.sandbox.world;
  await phone.signIn(accounts.chen);
  await phone.tab('我的').click();
  await phone.text('我的发票').click();
  const save = async () => {
    await phone.button('保存原票到文件').click();
    await phone.button('PDF').click();
  };
  await phone.willSave();
  phone.sandbox.faults.once('GET /invoices/documents/invoices/{id}/download', { refuse: 504 });
  await save();
  await phone.text('原票未保存或结果未确认，请核对原记录与所选位置后重试。').waitFor();
  await save();
  await phone.text('原票已保存到所选位置。').waitFor();
  const { id } = invoices.all.find(({ applicantUserId }) => applicantUserId === accounts.chen.id)!;
  const original = await storage.arrived(`tax-invoices/drawn/${id}.pdf`)!.read();
  expect(await phone.savedText(`ztv-invoice-${id}.pdf`)).toBe(Buffer.from(original).toString());

  await phone.button('查看电子发票').click();
  await phone.button('继续查看').click();
  await phone.text('已交由浏览器打开，请在浏览器中查看结果。').waitFor();
  await expect
    .poll(() => phone.sandbox.sent('GET /{...key}').filter(({ path }) => path.includes(id)))
    .toHaveLength(2);

  await phone.button('查看原订单').click();
  await phone.text('支付方式：微信支付').waitFor();
  await phone.back();
  await phone.text('发票金额：¥168.00').waitFor();
});

test('an invoice request is refused unsent, and is still pending after a restart', async () => {
  async function openForm() {
    await phone.restart('#orders');
    await phone.text('二十四节气小课·夏').click();
    await phone.button('申请或查看本单发票').click();
  }
  await phone.signIn();
  await openForm();
  await phone.field('发票抬头').fill('林小满');
  await phone.button('提交发票申请').click();
  await phone.button('确认提交').click();
  await phone.text('暂时无法加载，请稍后刷新重试').waitFor();
  await openForm();
  await phone.text('原申请结果尚未确认；仅核对原记录，不会重复提交。').waitFor();
  expect(await phone.field('发票抬头').inputValue()).toBe('林小满');
  expect(await phone.button('提交发票申请').isEnabled()).toBe(false);
  expect(phone.sandbox.sent('POST /invoices/orders/{id}')).toEqual([]);
});
