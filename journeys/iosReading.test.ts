import { expect, test } from 'vitest';

import { startPhone } from './phone';
import { signInHere } from './signInHere';

const phone = startPhone();
const { world, faults, sent } = phone.sandbox;
const { button, text } = phone;
const { chen } = world.accounts;

test('a member signs in on the stage, reads the feed and finds the last search among the recent ones', async () => {
  await phone.restart('#ios');
  await signInHere(phone, chen);
  await text('发现社群正在创造价值！').waitFor();
  await phone.tab('筛选课堂').click();
  await button('查看课程').first().waitFor();

  await phone.restart('#ios/search');
  await text('还没有最近搜索').waitFor();
  const field = phone.field('搜索内容、社群与用户');
  await field.fill('旧书店');
  await field.press('Enter');
  await text('旧书店要关了').waitFor();
  await field.fill('');
  await button('旧书店').click();
  await text('旧书店要关了').waitFor();
  await field.fill('');
  await button('清除最近搜索').click();
  await text('最近搜索已清除').waitFor();
});

test('the full feed returns to its place under a filter, and recovers from a like whose reply was lost', async () => {
  await phone.restart('#ios/bench/socialFeed');
  faults.once('POST /posts/{id}/like', { lost: 'after' });
  await button(/^点赞 \d+$/)
    .first()
    .click();
  await button('查询当前互动状态').click();
  await text('已读取当前互动状态，请核对后再操作').waitFor();
  expect(sent('POST /posts/{id}/like')).toHaveLength(1);

  const list = phone.page.getByTestId('social-plaza-feed');
  const offset = () => list.evaluate(({ scrollTop }) => scrollTop);
  await list.evaluate((element) => (element.scrollTop = 900));
  await phone.tab('筛选活动').click();
  await button('查看活动').first().waitFor();
  expect(await offset()).toBe(0);
  await phone.tab('筛选全部').click();
  await expect.poll(offset).toBe(900);
});

test('an unblock whose reply was lost isn’t called done, and the next one is', async () => {
  const unblockFirst = async () => {
    await button('解除屏蔽').first().click();
    await phone.page.getByRole('alertdialog').getByRole('button', { name: '解除屏蔽' }).click();
  };
  await phone.restart('#ios/settings/blocked-users');
  faults.once('DELETE /users/{id}/block', { lost: 'after' });
  await unblockFirst();
  await text('解除屏蔽未确认成功，请刷新名单后重试。').waitFor();
  expect(sent('DELETE /users/{id}/block')).toHaveLength(1);
  await unblockFirst();
  await text('已解除屏蔽，回到内容列表后下拉刷新。').waitFor();
  await text('低价门票代订').waitFor();
  expect(await text('户外尾货清仓').count()).toBe(0);
});

test('saved posts are shut as shipped; with the switches on, one is removed', async () => {
  const saved = () => world.posts.all.filter(({ saves }) => saves.by.has(chen.id)).length;
  const before = saved();
  await phone.restart('#ios/savedPosts');
  await text('收藏列表暂未开放，服务接通后可在这里查看。').waitFor();
  expect(sent('GET /posts/saved/page')).toEqual([]);

  await phone.restart('#ios-open/savedPosts');
  await button('取消收藏').first().click();
  await phone.page.getByRole('alertdialog').getByRole('button', { name: '取消收藏' }).click();
  await text(new RegExp(`共 ${before - 1} 条收藏$`)).waitFor();
  expect(saved()).toBe(before - 1);
});
