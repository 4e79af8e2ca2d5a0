import { expect, test } from 'vitest';

import { startPhone } from './phone';
import { commonSteps } from './steps';

const phone = startPhone();
const { payWithWechat } = commonSteps(phone);
const { button, heading, text } = phone;
const { faults, sent, world } = phone.sandbox;
const TITLE = '手缝一百针';

async function openRefundPanel(): Promise<void> {
  await phone.tab('我的').click();
  await button('我的订单').click();
  await button(`查看订单 ${world.payments.sales[0]!.order.orderNo}`).click();
  await text('原订单金额：¥15.00').waitFor();
  await button('退款申请与申诉').click();
}

test('a member finds a course among their orders, and its refund is refused unsent and kept', async () => {
  await phone.signIn();
  await phone.openLink(`courses/${world.courses.titled(TITLE).id}`);
  await button('微信购买').click();
  await payWithWechat();
  await expect.poll(() => world.payments.sales[0]?.order.status).toBe('paid');
  await phone.restart();

  await openRefundPanel();
  await phone.field('申请退款金额（元）').fill('7.5');
  await phone.field('说明原因，最多2000字').fill('后半部分的视频没有声音。');
  for (const place of [1, 2, 3]) {
    await button('添加退款凭证').click();
    await phone.field(`凭证${place}类型`).fill('截图');
    await phone.field(`凭证${place} HTTPS地址`).fill('https://example.com/a.png');
  }
  await button('提交退款申请').click();
  await button('确认提交').click();
  await phone.waitUntilInSight('提交结果未知，原键和原正文已保留；请查询原键，不会再次提交');

  // The request itself never leaves this build, so the reply that can be lost is that of its lookup.
  await phone.restart();
  faults.once('GET /orders/{id}/refunds/requests/{key}', { lost: 'after' });
  await openRefundPanel();
  await text('操作未完成，请刷新原记录后重试').waitFor();
  await button('刷新售后记录').click();
  await text('原申请现金金额：¥7.50').waitFor();
  expect(await button('提交退款申请').isDisabled()).toBe(true);
  expect(sent('POST /orders/{id}/refunds')).toEqual([]);
});

test('a member reads their refunds and opens the order of one', async () => {
  await phone.tab('我的').click();
  await button('退款与申诉').click();
  await button('查看退款金额').first().click();
  await text('实际到账请以原支付账户为准。').waitFor();
  await button('查看原订单').first().click();
  await text('支付方式：微信支付').waitFor();
  await phone.back();
  await heading('我的订单').waitFor();
});
