import { expect, test } from 'vitest';

import { startPhone } from './phone';

const phone = startPhone();
const { button, text } = phone;
const { faults, sent, world } = phone.sandbox;
const POST = 'POST /me/course-diamond-purchases/{id}/refund-requests';
const { lin } = world.accounts;
const { courseId } = world.coursePurchases.of(lin.id)[0]!;

test('a member asks for diamonds back, loses the reply, and finds them returned after a restart', async () => {
  const { availableDiamonds: before } = world.diamonds.of(lin.id);
  await phone.signIn();
  await phone.openLink(`courses/${courseId}`);
  await button(/^查看购买/).click();
  await button('申请这笔购买退钻').click();
  await phone.page.getByLabel('申请退回钻数').fill('600');
  await phone.page.getByLabel('课程退钻原因').fill('最后一章的资料一直打不开。');
  await button('申请课程退钻').click();
  faults.once(POST, { lost: 'after' });
  await button('提交申请').click();
  await text('原退钻申请待审核，尚未确认退钻执行。').waitFor();

  world.later.decide('course refund');
  await phone.restart();
  await phone.tab('社群').waitFor();
  await phone.openLink(`courses/${courseId}`);
  await text('退钻已执行：600钻。余额和课程权益已重新查询。').waitFor();
  await button('核对剩余可申请钻数').click();
  await text('本次原购买剩余可核对钻数：4020钻').waitFor();
  expect(world.diamonds.of(lin.id).availableDiamonds).toBe(before + 600);
  expect(sent(POST)).toHaveLength(1);
});

test('a review that is being typed holds the page until it is saved', async () => {
  const review = () => phone.field('开始学习后分享你的真实体验');
  await review().fill('番茄真的结果了。');
  await phone.back();
  await button('继续编辑').click();
  await button('保存本机评价草稿').click();
  await text('评价草稿已保存在本机，尚未提交').waitFor();
  await phone.back();
  await review().waitFor({ state: 'hidden' });
  await phone.openLink(`courses/${courseId}`);
  await expect.poll(() => review().inputValue()).toBe('番茄真的结果了。');
});
