import { expect, test } from 'vitest';

import { startPhone } from './phone';
import { commonSteps } from './steps';

const phone = startPhone();
const { payWithWechat } = commonSteps(phone);
const { button, heading, text } = phone;
const { faults, sent, world } = phone.sandbox;

async function openCourse(title: string): Promise<void> {
  await phone.openLink(`courses/${world.courses.titled(title).id}`);
  await phone.seeCourse(title);
}

test('a member claims a free course once, though the reply is lost', async () => {
  await phone.signIn();
  await openCourse('薄荷一课');
  faults.once('POST /courses/{id}/acquire', { lost: 'after' });
  await button('免费领取课程').click();
  await text('暂时未能确认领取结果，请查询原结果；不会再次提交或创建订单。').waitFor();
  const reads = () => sent('GET /courses/{id}/progress').length;
  const before = reads();
  await button('查询领取结果').click();
  await expect.poll(reads).toBe(before + 1);
  await button('查询领取结果').waitFor();
  expect(sent('POST /courses/{id}/acquire')).toHaveLength(1);
});

test('a member buys a course with WeChat, and comes back to the lesson that was locked', async () => {
  const { id, chapters } = world.courses.titled('第一卷胶片');
  const lessons = chapters.flatMap((chapter) => chapter.lessons);
  const locked = lessons.find(({ preview, type }) => !preview && type === 'article')!;
  await phone.openLink(`learn/${id}/${locked.id}`);
  await button('查看课程详情').click();
  await button('微信购买').click();
  await payWithWechat();
  await button('核对原微信订单').click();
  await button('恢复原课程订单').click();
  await heading(locked.title).waitFor();
  await text(new RegExp(`^${locked.articleBody?.slice(0, 6)}`)).waitFor();
  expect(world.cashier.payments).toBe(1);
});

test('diamonds are refused unsent, and an order whose reply is lost is found after a restart', async () => {
  const writes = sent('POST').length;
  await openCourse('背包怎么装');
  await button('钻石购买').click();
  await button('获取课程钻石报价').click();
  await text('暂时无法确认结果，请查询原记录；不会自动重新扣钻。').waitFor();
  expect(sent('POST')).toHaveLength(writes);

  await openCourse('手缝一百针');
  await button('微信购买').click();
  faults.once('POST /commerce/app-orders', { lost: 'after' });
  await button('查看付款信息').click();
  await text('暂时无法核对课程或原订单，请重试，不要重复付款。').waitFor();
  await phone.restart();
  await phone.tab('社群').waitFor();
  await openCourse('手缝一百针');
  await button('核对原微信订单').click();
  await button('恢复原课程订单').click();
  await button('查看已核对原订单（¥15.00）').click();
  await text('原订单金额：¥15.00').waitFor();
  expect(world.payments.sales.filter(({ order }) => order.subjectTitle === '手缝一百针')).toHaveLength(1);
});
