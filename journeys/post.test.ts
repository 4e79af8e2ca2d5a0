import { expect, test, vi } from 'vitest';

import { startPhone } from './phone';

const phone = startPhone();
const button = (name: string | RegExp) => phone.page.getByRole('button', { name, exact: true });
const text = (shown: string) => phone.page.getByText(shown, { exact: true });
const field = () => phone.page.getByPlaceholder('写下你的评论…');
const sent = (route: string) => phone.sandbox.log.filter((entry) => entry.route === route).length;

/** Puts a post at the top of the plaza, and opens it there. */
async function openPost(title: string) {
  const { plaza, posts } = phone.sandbox.world;
  const { id } = posts.titled(title);
  plaza.all.sort((a, b) => Number(b.subjectId === id) - Number(a.subjectId === id));
  await phone.restart();
  await text(title).click();
  await phone.page.getByRole('heading', { name: title }).waitFor();
}

test('a member reads, likes, saves, answers from far down, and leaves no text behind unasked', async () => {
  const { accounts, posts } = phone.sandbox.world;
  const title = '三十五岁，转行去做了木工，又回来了';
  const { id, likes, saves } = posts.titled(title);
  for (const { by } of [likes, saves]) by.delete(accounts.lin.id);
  await phone.signIn();
  await openPost(title);
  await button(/^点赞/).click();
  await text('已点赞').waitFor();
  await button(/^收藏/).click();
  await text('已收藏').waitFor();
  expect([likes.by.has(accounts.lin.id), saves.by.has(accounts.lin.id)]).toEqual([true, true]);

  const comments = posts.commentsOf(id);
  const last = phone.page.getByTestId('post-comment').last();
  await phone.page.mouse.move(195, 500);
  await vi.waitFor(async () => {
    await phone.page.mouse.wheel(0, 2000);
    expect(await last.textContent()).toContain(comments.at(-1)!.body);
  }, 20_000);
  await last.getByRole('button').click();
  await expect.poll(() => field().evaluate((element) => element === document.activeElement)).toBe(true);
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
  await phone.page.getByRole('tab', { name: '全部' }).waitFor();
  expect([sent('POST /posts/{id}/like'), sent('POST /posts/{id}/save')]).toEqual([1, 1]);
  expect(sent('POST /posts/{id}/comments')).toBe(1);
});

test('a member reports a post, blocks its author, and is back on the plaza without them', async () => {
  const { blocks, reports } = phone.sandbox.world;
  const title = '旧书店要关了';
  await openPost(title);
  await button('更多操作').click();
  await button('举报内容').click();
  await phone.page.getByPlaceholder('说明举报原因和证据').fill('广告');
  await button('提交举报').click();
  await button('提交举报').last().click();
  await text('举报已提交，平台会及时处理').waitFor();
  expect(reports).toMatchObject([{ detail: '广告' }]);

  await button('更多操作').click();
  await button('屏蔽该作者').click();
  await button('确认屏蔽').click();
  await phone.page.getByRole('tab', { name: '全部' }).waitFor();
  expect(blocks).toHaveLength(1);
  await phone.restart();
  await phone.page.getByTestId('plaza-card').first().waitFor();
  expect(await text(title).count()).toBe(0);
});
