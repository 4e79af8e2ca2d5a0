import { expect, test } from 'vitest';

import { startPhone } from './phone';
import { commonSteps } from './steps';

const phone = startPhone();
const { chooseTicket, register } = commonSteps(phone);
const { button, text } = phone;
const { world, faults, sent } = phone.sandbox;
const REGISTER = 'POST /activities/{id}/register';

test('a member buys a ticket whose price has just changed, though the reply to the registration is lost', async () => {
  const activity = world.activities.titled('方言录音志愿者培训');
  world.merchants.open(world.communities.oldtown);
  const ticket = Object.assign(activity.tickets[0]!, { name: '学员票', priceMinor: 4500, remaining: 5 });
  await phone.signIn();
  await phone.openLink(`activities/${activity.id}`);
  await button('查看票种与报名条件').click();
  await chooseTicket('学员票', '林晓');
  ticket.priceMinor = 5000;
  await register();
  await text('票价已变化，请刷新活动后重新确认').waitFor();
  expect(sent(REGISTER)).toEqual([]);

  await phone.setAppState('background');
  await phone.setAppState('active');
  await text('报名金额：¥50.00').waitFor();
  faults.once(REGISTER, { lost: 'after' });
  await register();
  await text(/^上次报名结果尚未确认/).waitFor();
  await phone.restart(`#activities/${activity.id}`);
  await button('查看付款信息').click();
  await text(/^收款方：.+工作室$/).waitFor();
  await phone.screenshot('ticket-payment');
  await (await phone.cashierAfter(button('确认并前往微信'))).leaveBy('付款');

  await text(/^签到码：\w{8}$/).waitFor();
  expect(sent(REGISTER)).toHaveLength(1);
  expect([world.cashier.payments, world.payments.sales[0]?.order.money.paidMinor]).toEqual([1, 5000]);
});

test('a member reads a recap, and its video plays until it is folded', async () => {
  await phone.signIn();
  await phone.restart(`#activityDetail/${world.activities.titled('净山行动').id}`);
  await button('查看活动回顾').click();
  await phone.heading('我们背下来八十三公斤').waitFor();
  const picture = phone.page.getByAltText('收拾干净的二号观景台');
  const proportions = () => picture.evaluate(({ clientWidth, clientHeight }) => clientWidth / clientHeight);
  await expect.poll(proportions).toBeCloseTo(4 / 3, 1);

  await button('查看回顾视频').click();
  const video = await phone.page.locator('video').evaluateHandle((element: HTMLVideoElement) => element);
  await expect.poll(() => video.evaluate(({ readyState, paused }) => readyState >= 3 && paused)).toBe(true);
  await video.click({ position: { x: 150, y: 40 } });
  await expect
    .poll(() => video.evaluate((it) => it.getVideoPlaybackQuality().totalVideoFrames))
    .toBeGreaterThan(0);
  await expect.poll(() => video.evaluate(({ currentTime }) => currentTime)).toBeGreaterThan(0.3);
  await button('收起回顾视频').click();
  expect(await video.evaluate(({ paused, isConnected }) => [paused, isConnected])).toEqual([true, false]);

  await phone.back();
  await text('报名状态 · 已参加').waitFor();
});
