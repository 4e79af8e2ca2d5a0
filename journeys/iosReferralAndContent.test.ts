import { expect, test } from 'vitest';

import { startPhone } from './phone';

const phone = startPhone();
const { world, faults, sent } = phone.sandbox;
const { button, text, field } = phone;

test('a referral whose opening lost its reply is found by a read, and its users come in pages', async () => {
  const { id } = world.accounts.lin;
  const { invited } = world.referrals.get(id)!;
  world.referrals.delete(id);
  await phone.signIn();
  await phone.restart('#ios-open/myPromotion');
  await text('暂无成功注册的邀请记录').waitFor();
  faults.once('POST /growth/me/referral', { lost: 'after' });
  await button('开通个人邀请').click();
  await text('开通结果尚未确认，请查询原结果，勿重复提交。').waitFor();
  const referral = Object.assign(world.referrals.get(id)!, { invited: invited.slice(0, 11) });
  await button('查询开通结果').click();
  await text(referral.code).waitFor();
  expect(sent('POST /growth/me/referral')).toHaveLength(1);
  await phone.scrollTo(button('更多邀请记录'));
  await button('更多邀请记录').click();
  await phone.scrollTo(text('已显示 11 / 共 11 条注册记录'));
});

test('the promotion page leads to the deals and to the own contributions, with or without a community named', async () => {
  for (const [row, shown] of [
    ['社群推广成交', '绑定推广码'],
    ['我的贡献', '主持第一次线上共读'],
  ] as const) {
    await phone.restart('#ios-open/myPromotion');
    await text(/^ZTV\d+ · /)
      .first()
      .waitFor();
    await phone.scrollTo(button(row));
    await button(row).click();
    await text(shown).waitFor();
  }
  await phone.restart('#ios/contributions/mine');
  await text(/^本人贡献历史暂未开放/).waitFor();
});

test('a post is pinned, and a comment whose hiding lost its reply is only looked up', async () => {
  const { title } = world.posts.newestOf(world.communities.reading.id)[0]!;
  await phone.restart('#ios-open/bench/contentRecords');
  await text(/^当前显示 /).waitFor();
  await phone.scrollTo(button(`查看${title}`));
  await button(`查看${title}`).click();
  await button('更多管理操作').click();
  await button('置顶').click();
  await button('确认').click();
  await text('置顶已确认，列表已更新').waitFor();
  expect(world.posts.titled(title).pinned).toBe(true);

  async function reviewNewestComment() {
    await button('社群评论').click();
    await button('审阅评论').first().click();
  }
  await reviewNewestComment();
  await button('更多管理操作').click();
  await button('隐藏评论').click();
  await button('确认隐藏评论').click();
  await text('请填写2至500字操作原因').waitFor();
  await field('填写2至500字操作原因').fill('与共读无关');
  faults.once('POST /comments/{id}/moderate', { lost: 'after' });
  await button('确认隐藏评论').click();
  await button('确认').click();
  await button('查询原内容操作').waitFor();

  await phone.restart('#ios-open/bench/contentRecords');
  await text(/^当前显示 /).waitFor();
  await reviewNewestComment();
  await button('查询原内容操作').click();
  await text('已读取当前状态；原操作结果仍未知，不会重复提交').waitFor();
  expect(sent('POST /comments/{id}/moderate')).toHaveLength(1);
});
