/*
 * Checks the ways between the merchant's records, the onboarding and the finance workspace, and
 * then a yearly plan paid with diamonds. The purchase loses its reply, so the app keeps it and
 * looks it up after a restart. The second test uses the sign-in of the first.
 */
import { expect, test } from 'vitest';

import { startPhone } from './phone';

const phone = startPhone();
const { world, faults, sent } = phone.sandbox;
const { button, text } = phone;
const BUY = 'POST /communities/{id}/plan-diamond-purchases';

test('the records lead an owner to the onboarding and to the workspace, and back', async () => {
  await phone.signIn();
  await phone.restart('#ios/merchant');
  await text('当前社群商户申请').waitFor();
  await button('准备商家办理资料').click();
  await button('保留本机准备资料').waitFor();
  await phone.sceneBack().click();
  await text('当前社群商户申请').waitFor();

  await phone.restart('#ios/finance');
  await text('平台服务费记录').first().waitFor();
  await button('查看订单、退款与结算').click();
  await text('平台账目').waitFor();
  await button('返回账单与票据').click();
  await text('平台服务费记录').first().waitFor();
  // The fees were loaded when the finance page opened. Coming back from the workspace must show
  // them without asking again.
  expect(sent('GET /invoices/communities/{id}/platform-fees')).toHaveLength(1);
});

test('an owner buys a plan with diamonds, loses the reply and finds it paid once', async () => {
  const wallet = world.diamonds.of(world.accounts.lin.id);
  // Keeps the number from before the purchase, since the wallet itself is read again at the end.
  const before = wallet.availableDiamonds;
  await phone.restart('#ios-open/resources');
  await button('查看专业版钻石报价').click();
  await button('确认钻石购买年度方案').click();
  faults.once(BUY, { lost: 'after' });
  await button('确认扣钻').click();
  await text(/^已有原购买待核对/).waitFor();

  await phone.restart('#ios-open/resources');
  await button('查询原年度扣钻结果').click();
  await text(/^原购买单已保留：/).waitFor();
  await text('当前版本：专业版').waitFor();
  expect(sent(BUY)).toHaveLength(1);
  // Starting from 5000 diamonds, 2001 would have to be left. A second deduction would bring it to
  // -998.
  expect(wallet.availableDiamonds).toBe(before - 2999);
});
