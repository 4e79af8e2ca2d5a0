import { expect, test } from 'vitest';

import { startPhone } from './phone';

const phone = startPhone();
const { button, text, cashierAfter } = phone;

test('a member shares a post to WeChat, after closing it once undecided', async () => {
  await phone.signIn();
  await button('分享').first().click();
  await (await cashierAfter(button('朋友圈'))).close();
  await text('已取消微信分享。').waitFor();
  await (await cashierAfter(button('微信好友'))).leaveBy('发送');
  await text('微信已返回，请在微信中确认实际分享情况。').waitFor();
  expect(phone.sandbox.world.cashier.shares.all).toMatchObject([
    { decision: 'send', card: { scene: 'session' } },
    { decision: 'cancel', card: { scene: 'timeline' } },
  ]);
});

test('back on the plaza leads to the home screen, and its icon into the app again', async () => {
  await phone.signIn();
  await phone.page.goBack();
  await button('Zentrova').click();
  await phone.tab('广场').waitFor();
});
