/*
 * Exercises one post, first through its paged comments and a report with a lost reply, then
 * through liking, commenting, reporting and blocking. Both tests use the same account and the same
 * world, so the report left by the first is still there in the second.
 */
import { expect, test } from 'vitest';

import { startPhone } from './phone';

const phone = startPhone();
const { button, field, text } = phone;
const { accounts, blocks, posts, reports } = phone.sandbox.world;
const post = posts.titled('三十五岁，转行去做了木工，又回来了');
/**
 * A function, so that each poll filters the reports as they are at that moment.
 */
const reportsOfPost = () =>
  reports.filter(
    ({ targetId, reporterUserId }) => targetId === post.id && reporterUserId === accounts.lin.id,
  );

test('with the switches on, comments come in pages, and a report whose reply is lost goes out once', async () => {
  const comments = posts.commentsOf(post.id);
  await phone.signIn();
  await phone.restart(`#ios-open/bench/post/${post.id}`);
  await text(/^1 \/ \d+$/).waitFor();
  await button('next').click();
  await text(comments[10]!.body).waitFor();
  // The comment at index 10 belongs to the second page. The first one must be gone, which shows
  // that pages replace each other and aren't appended.
  expect(await text(comments[0]!.body).count()).toBe(0);

  async function report(): Promise<void> {
    await button('更多操作').click();
    await field('说明举报原因和证据').fill('冒用他人作品');
    await button('提交举报').click();
  }
  phone.sandbox.faults.once('POST /reports', { lost: 'after' });
  await report();
  // The report has to have reached the world before the restart, or the second attempt might be
  // the first to arrive.
  await expect.poll(reportsOfPost).toHaveLength(1);
  await phone.restart(`#ios-open/bench/post/${post.id}`);
  await report();
  await text('这次举报的结果尚未确认，原记录和说明已保留；请联系平台核实，不要重复提交。').waitFor();
  expect(reportsOfPost()).toHaveLength(1);
});

test('a member opens a post, likes it, comments, reports it and blocks its author', async () => {
  // Without this, an existing like would turn the first press into its withdrawal.
  post.likes.by.delete(accounts.lin.id);
  await phone.restart(`#ios/postDetail/${post.id}`);
  await button(/^点赞/).click();
  await button(/^取消点赞/).waitFor();

  await field('写下你的评论…').fill('下次带一张凳子来。');
  await phone.sceneBack().click();
  await button('继续编辑').click();
  // Two quick presses must still leave one comment, as the count below checks.
  await button('发表评论').dblclick();
  await text('评论已提交').waitFor();
  expect(posts.commentsOf(post.id).filter(({ body }) => body === '下次带一张凳子来。')).toHaveLength(1);

  await phone.scrollTo(text('下次带一张凳子来。'));
  await field('说明举报原因和证据').fill('文中有广告');
  await button('提交举报').click();
  await phone.waitUntilInSight('举报已提交，平台会及时处理');
  // The last entry is taken because the first test has already reported this post.
  expect(reportsOfPost().at(-1)).toMatchObject({ reason: 'other', detail: '文中有广告' });

  await button('屏蔽该作者').click();
  await button('确认屏蔽').click();
  await text('POST DETAIL').waitFor({ state: 'hidden' });
  expect(blocks.filter(({ byId }) => byId === accounts.lin.id)).toHaveLength(1);
});
