import { expect, test } from 'vitest';

import { startPhone } from './phone';
import { commonSteps } from './steps';

const phone = startPhone();
const { chooseTicket, openMine, payWithWechat, register } = commonSteps(phone);
const { button, text } = phone;
const { world, faults, sent } = phone.sandbox;
const PENDING = '上次经营操作结果未确认，请先核对原记录；不会自动重复执行。';

const openFinances = () => openMine('社群管理', '财务与结算');

test('an owner finds the ticket that a member has just bought, and this build sends no invoice request', async () => {
  const activity = world.activities.titled('夜读：关掉手机的两小时');
  Object.assign(activity.tickets[0]!, { name: '夜读票', priceMinor: 4600, remaining: 5 });
  await phone.signIn(world.accounts.chen);
  await phone.openLink(`activities/${activity.id}`);
  await button('查看票种与报名条件').click();
  await chooseTicket('夜读票', '陈知远');
  await register();
  await payWithWechat();
  await text(/^签到码：/).waitFor();

  await phone.signIn();
  faults.once('GET /invoices/communities/{id}/finance', { lost: 'after' });
  await openFinances();
  await text('经营数据读取失败，请重试；不会按空记录或零余额处理').waitFor();
  await phone.setAppState('background');
  await phone.setAppState('active');
  await text(new RegExp(world.payments.sales[0]!.order.orderNo)).waitFor();
  await text('原订单金额 ¥46.00 · 已退 ¥0.00').waitFor();

  await button('平台服务费').click();
  await text('服务费 ¥2.30 · 已冲回 ¥0.00 · 净额 ¥2.30').waitFor();
  await button('申请平台服务费发票').first().click();
  await phone.page.getByLabel('购买方名称（须与经营主体一致）').fill('城南读书会工作室');
  await phone.page.getByLabel('纳税人识别号').fill('92330100MA0003120X');
  await phone.back();
  await button('继续编辑').click();
  await button('确认申请平台服务费发票').click();
  await button('确认继续').click();
  await text(PENDING).waitFor();

  await phone.restart();
  await openFinances();
  await text(PENDING).waitFor();
  await text(/^经营收入/).waitFor();
  expect(sent('POST /invoices/platform-fees/{feeId}')).toEqual([]);
});
