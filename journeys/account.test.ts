import { expect, test } from 'vitest';

import { startPhone } from './phone';

const phone = startPhone();
const { back, button, heading, tab, text } = phone;
const { sandbox } = phone;
const { accounts, notifications } = sandbox.world;

const role = (name: 'switch' | 'slider' | 'radio', label: string) =>
  phone.page.getByRole(name, { name: label, exact: true });
const answer = (title: string) =>
  phone.page
    .getByRole('alertdialog')
    .or(phone.page.getByRole('dialog'))
    .getByRole('button', { name: title })
    .last()
    .click();

test('a member follows and deletes a notification, and sets a preference whose reply is lost', async () => {
  await phone.signIn();
  await tab('动态').click();
  await text(/未读 4 条$/).waitFor();
  await button('查看详情').first().click();
  await heading('雨天适合读的五本薄书').waitFor();
  await back();
  await text(/未读 3 条$/).waitFor();

  await tab('课堂').click();
  await text('课程有更新').waitFor();
  await button('删除').first().click();
  await answer('删除');
  await text('动态已从你的列表中删除。').waitFor();
  expect(notifications.of(accounts.lin.id)).toHaveLength(12);

  await button('通知偏好').click();
  sandbox.faults.once('PUT /me/notification-preferences', { lost: 'after' });
  await role('switch', '活动通知').click();
  await text('操作结果待核实，请先刷新，避免重复提交。').waitFor();
  expect(await role('switch', '活动通知').isChecked()).toBe(true);
  await button('刷新通知设置').click();
  await expect.poll(() => role('switch', '活动通知').isChecked()).toBe(false);
  expect(sandbox.sent('PUT /me/notification-preferences')).toHaveLength(1);
});

test('the account’s page leads to what is the member’s, and back', async () => {
  await tab('我的').click();
  await button('我的内容').click();
  await button('继续编辑').first().click();
  await button('发布已保存草稿').waitFor();
  await back();
  await text('冬天的共读书单（还在挑）').waitFor();
  await back();
  await button('我的活动').click();
  await button(/^查看活动：(?!报名记录)/)
    .first()
    .click();
  await text('MY EVENTS').waitFor({ state: 'hidden' });
  await back();
  await text('MY EVENTS').waitFor();
  await back();
  await button('我的课程').click();
  await button('继续学习：慢读一首诗').click();
  await heading('慢读一首诗').waitFor();
  // The course's page holds the member back while it reads their review.
  await expect.poll(() => button('重新核对我的评价').isEnabled()).toBe(true);
  await back();
  await expect.poll(() => button('继续学习：慢读一首诗').getAttribute('aria-pressed')).toBe('true');
});

test('a drag of a slider is stored when the finger lifts, and is no swipe back', async () => {
  await phone.restart('#settings');
  await button(/^外观/).click();
  await role('radio', '浅色').click();
  const { x, y, width, height } = (await role('slider', '透明度').boundingBox())!;
  const session = await phone.page.context().newCDPSession(phone.page);
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...at: number[]) =>
    session.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: at.map((dx) => ({ x: x + dx, y: y + height / 2 })),
    });
  await touch('touchStart', 2);
  await text('透明度 0%').waitFor();
  for (const part of [0.2, 0.6, 1]) await touch('touchMove', width * part);
  await text('透明度 100%').waitFor();
  await touch('touchEnd');
  await role('slider', '磨砂强度').click({ position: { x: 2, y: height / 2 } });
  await text('磨砂强度 0%').waitFor();

  await back();
  await button(/^外观.*浅色/).waitFor();
  await phone.restart('#settings');
  await button(/^外观/).click();
  await text('透明度 100%').waitFor();
});

test('an unblocking whose reply is lost is settled by a refresh', async () => {
  await phone.signIn(accounts.chen);
  await tab('我的').click();
  await button('设置中心').click();
  await button('隐私政策与用户协议').click();
  await button('返回').click();
  await button('已屏蔽用户').click();
  // The second page comes by itself, and no press counts while it loads.
  await phone.scrollTo(text('代写游记'));
  await phone.page.mouse.wheel(0, -9999);
  await text('户外尾货清仓').waitFor();
  sandbox.faults.once('DELETE /users/{id}/block', { lost: 'after' });
  await button('解除屏蔽').first().click();
  await answer('解除屏蔽');
  await text('解除结果尚未确认，请刷新名单核对，勿重复操作。').waitFor();
  await phone.scrollTo(button('刷新名单'));
  await button('刷新名单').click();
  await text('已核对，已解除屏蔽。').waitFor();
  expect([await text('户外尾货清仓').count(), sandbox.sent('DELETE /users/{id}/block').length]).toEqual([
    0, 1,
  ]);
});
