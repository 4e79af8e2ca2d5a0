/*
 * Goes through a member's invoices, orders and refunds, all as the account that signs in during
 * the first test. Invoice files are followed up to the request that fetches them. The refund and
 * the invoice request are both stopped before sending, yet the app treats them as unconfirmed and
 * tells the member not to submit again.
 */
import { expect, test } from 'vitest';

import { startPhone } from './phone';

const phone = startPhone();
const { world, faults, sent } = phone.sandbox;
const { button, text, field } = phone;
const { chen } = world.accounts;

test('the hub leads to a member’s invoices, whose document opens at the second try', async () => {
  await phone.signIn(chen);
  await phone.restart('#ios/account');
  await text('我的发票').click();
  await button(/^查看发票 FP/).click();
  await text('本次查询未返回该发票的红冲记录。').waitFor();
  // Refuses one download only, so the first press shows the error and the same button works at the
  // second.
  faults.once('GET /invoices/documents/invoices/{id}/download', { refuse: 504 });
  await button('获取电子发票').click();
  await text('服务暂时不可用，请稍后再试').waitFor();
  await button('获取电子发票').click();
  await button('打开电子发票').click();
  const { id } = world.invoices.all.find(({ applicantUserId }) => applicantUserId === chen.id)!;
  // The document opens after the press has returned, hence the poll. This route takes any path, so
  // the invoice's id picks out the right request.
  await expect.poll(() => sent('GET /{...key}').some(({ path }) => path.includes(id))).toBe(true);
});

test('an order’s detail opens the provider’s invoice', async () => {
  const { id, itemName } = world.invoices.all.find(({ applicantUserId }) => applicantUserId === chen.id)!;
  await phone.restart('#ios/orders');
  await phone.scrollTo(text(itemName));
  await text(itemName).click();
  await button('查看电子发票').click();
  // Here the id must follow `provider/`, so a request for the invoice under another path doesn't
  // count.
  await expect
    .poll(() => sent('GET /{...key}').some(({ path }) => path.includes(`provider/${id}`)))
    .toBe(true);
});

test('a refund is filled in and refused unsent, and the earlier ones show', async () => {
  await phone.restart('#ios/orders');
  await text('二十四节气小课·夏').click();
  await button('退款与售后').click();
  await field('退款原因（必填）').fill('买重了，想退掉这一份。');
  await button('提交退款审核').click();
  await text('暂时无法确认处理结果，请刷新原记录查看，先不要重复提交或付款').waitFor();
  // The message leaves the outcome open, but no refund request has left the phone.
  expect(sent('POST /orders/{id}/refunds')).toEqual([]);
  await button('查看退款进度与申诉').click();
  await text('REFUND & ARBITRATION').waitFor();
  await phone.scrollTo(text('渠道错误：商户账户余额不足（已尝试1 次）'));
});

test('with the switch on, an invoice request is refused unsent and still pending after a restart', async () => {
  // The title alone could belong to another buyer's order, so the buyer is compared too.
  const order = world.pastOrders.find(
    (one) => one.buyerUserId === chen.id && one.subjectTitle === '二十四节气小课·夏',
  )!;
  await phone.restart(`#ios-open/bench/invoices/${order.id}`);
  await text('原订单开票参考').waitFor();
  await field('发票抬头').fill('陈');
  await button('核对发票申请资料').click();
  await button('确认发票抬头及接收资料').click();
  await button('确认申请发票').click();
  await text('发票申请结果尚未确认，请查询本订单原申请，不要重复提交').waitFor();
  await phone.restart(`#ios-open/bench/invoices/${order.id}`);
  // The unsettled request was kept on the phone. After the restart the page must offer a refresh
  // of the records and not a new submission.
  await text('原申请结果尚待确认，不会重复提交；请刷新本订单发票记录。').waitFor();
  expect(sent('POST /invoices/orders/{id}')).toEqual([]);
});
