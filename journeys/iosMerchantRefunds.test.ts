/*
 * Prepares the review of a waiting refund, first as a draft on the phone and then as a decision
 * with the switches on. The draft survives leaving the screen and restarting. The decision ends as
 * unconfirmed, and the query can't settle it either.
 */
import { expect, test } from 'vitest';

import { DECIDE, waitingRefunds } from '../src/merchant/testing/ownerRefunds';
import { startPhone } from './phone';

const phone = startPhone();
const { world, sent } = phone.sandbox;
const { button, text, field } = phone;

test('an owner keeps a draft, and with the switches on the guard refuses the decision unsent', async () => {
  const { id } = world.communities.reading;
  const { refundNo } = waitingRefunds(world)[0]!;
  await phone.signIn();
  await phone.restart('#ios/finance');
  await button('查看订单、退款与结算').click();
  await button('退款待办').click();
  await button('准备退款审核').click();
  await button(`准备审核 ${refundNo}`).click();
  await field('请填写审核依据').fill('情况属实。');
  await button('保存本机审核资料').click();
  await text('资料已保存到本机，尚未提交审核决定。').waitFor();
  await phone.sceneBack().click();
  await text('本机保留的原审核记录').waitFor();

  await phone.restart(`#ios-open/bench/refundReviews/${id}`);
  await button(`继续原审核 ${refundNo}`).click();
  await text('当前申请状态：等待社群审核').waitFor();
  await field('请填写审核依据').fill('情况属实。');
  await button('确认提交审核决定').click();
  await button('确认').click();
  await text('本次审核结果尚未确认，请保留记录并查询原审核，勿再次提交').waitFor();
  await button('查询原审核结果').click();
  await text('原审核结果尚未确认，请稍后继续查询；不要再次提交。').waitFor();
  // The app speaks of an unconfirmed result although nothing went out: the decision was stopped
  // before it became a request.
  expect(sent(DECIDE)).toEqual([]);
});
