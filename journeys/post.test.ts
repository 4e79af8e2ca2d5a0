import { expect, test } from 'vitest';

import { startPhone } from './phone';

const phone = startPhone();
const { button, field, heading, tab, text } = phone;
const { accounts, blocks, plaza, posts, reports } = phone.sandbox.world;

test('a member reads, likes, saves, answers from far down, and leaves no text behind unasked', async () => {
  const title = '三十五岁，转行去做了木工，又回来了';
  const { id, likes, saves } = posts.titled(title);
  for (const { by } of [likes, saves]) by.delete(accounts.lin.id);
  await phone.signIn();
  await phone.openLink(`posts/${id}`);
  await heading(title).waitFor();
  await button(/^点赞/).click({ trial: true });
  const place = await heading(title).boundingBox();
  await button(/^点赞/).click();
  await text('已点赞').waitFor();
  expect(await heading(title).boundingBox()).toEqual(place);
  await button(/^收藏/).click();
  await text('已收藏').waitFor();
  expect([likes.by.has(accounts.lin.id), saves.by.has(accounts.lin.id)]).toEqual([true, true]);

  const comments = posts.commentsOf(id);
  const last = phone.page.getByTestId('post-comment').filter({ hasText: comments.at(-1)!.body });
  await phone.scrollTo(last);
  await last.getByRole('button').click();
  const answer = field('写下你的评论…');
  await expect.poll(() => answer.evaluate((element) => element === document.activeElement)).toBe(true);
  await phone.page.keyboard.type('下次带一张凳子来。');
  await button('返回').click();
  await button('继续编辑').click();
  await button('发送回复').click();
  await text('回复已发送。').waitFor();
  await text('下次带一张凳子来。').waitFor();
  expect(comments.at(-1)).toMatchObject({
    body: '下次带一张凳子来。',
    parentCommentId: comments.at(-2)!.id,
  });

  await phone.page.mouse.wheel(0, -20_000);
  await button(/^查看作者/).click();
  await phone.page.goBack();
  await text('回复已发送。').waitFor();
  await button('返回').click();
  await tab('筛选全部').waitFor();
  const writes = ['like', 'save', 'comments'].map((kind) => phone.sandbox.sent(`POST /posts/{id}/${kind}`));
  expect(writes.map(({ length }) => length)).toEqual([1, 1, 1]);
});

test('a member reports a post, blocks its author, and is back on the plaza without them', async () => {
  const { id, title } = posts.titled('旧书店要关了');
  plaza.all.sort((a, b) => Number(b.subjectId === id) - Number(a.subjectId === id));
  await phone.restart();
  await text(title).click();
  await heading(title).waitFor();
  await button('更多操作').click();
  await button('举报内容').click();
  const earlier = new Set(reports);
  await field('说明举报原因和证据').fill('广告');
  await button('提交举报').click();
  await button('提交举报').last().click();
  await text('举报已提交，平台会及时处理').waitFor();
  expect(reports.filter((report) => !earlier.has(report))).toMatchObject([{ detail: '广告' }]);

  await button('更多操作').click();
  await button('屏蔽该作者').click();
  await button('确认屏蔽').click();
  await tab('筛选全部').waitFor();
  expect(blocks.filter(({ byId }) => byId === accounts.lin.id)).toHaveLength(1);
  await phone.restart();
  await phone.page.getByTestId('plaza-card').first().waitFor();
  expect(await text(title).count()).toBe(0);
});
