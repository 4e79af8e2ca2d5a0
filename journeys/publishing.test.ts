/*
 * Publishes from the app's form in three ways: a post with files, a notice, and a paid post whose
 * reply is lost. The tests run in order on one phone: the first signs in, and the later ones go on
 * with its session and with the page as they find it. What the screens claim is compared with the
 * sandbox's world, down to the bytes of an uploaded document.
 */
import { expect, test } from 'vitest';

import { drawnPictures } from './drawnPictures';
import { startPhone } from './phone';
import { commonSteps } from './steps';

const phone = startPhone();
const { publish, writePaidPost } = commonSteps(phone);
const { button, field, tab, text } = phone;
const BODY = '分享观点、方法、案例或社群动态…';
const tick = (name: string) => phone.page.getByRole('checkbox', { name }).click();

test('a post with pictures and a document waits as a draft, is previewed, and reaches the plaza', async () => {
  const { world } = phone.sandbox;
  await phone.signIn();
  await tab('发布').click();
  await field('标题').fill('十一月共读小结');
  await field(BODY).fill('这个月读完了两本书。\n');
  // Nine pictures fill the post completely, so one has to go before the document fits.
  phone.willPick(await drawnPictures(phone.page, 9));
  await button('选择图片（0/9）').click();
  // A post carries nine files in all.
  await button('移除 照片9.png').click();
  phone.willPick([{ name: '书单.txt', content: '十二月的三本书' }]);
  // Pictures and documents share one count, hence 8 of 9 after the removal.
  await button('选择附件（8/9）').click();
  await text('附件：书单.txt').waitFor();
  await tick('投稿广场');
  await tab('广场').click();
  // Leaving the form for another tab asks first, and this answer stays with the unsaved post.
  await button('继续编辑').click();
  await button('保存草稿').click();
  await text('草稿已保存在本机，未提交服务器。').waitFor();
  await phone.screenshot('publish-full');

  await phone.restart();
  await tab('发布').click();
  await button('恢复草稿').click();
  await text(/^已恢复本机草稿/).waitFor();
  await button('预览图文').click();
  await text('发布范围：当前社群，发布后申请广场审核').waitFor();
  // Pictures that are still loading would make the count of images below too early.
  await expect.poll(() => text('图片加载中…').count()).toBe(0);
  // Nine pictures less the removed one. The document isn't drawn as an image.
  await expect.poll(() => phone.page.getByRole('dialog').getByRole('img').count()).toBe(8);
  await button('返回编辑').click();
  await publish();
  await text('图文已发布到当前社群，并已进入平台广场待审核队列').waitFor();
  await button('保存草稿').waitFor();

  const { attachments } = world.posts.titled('十一月共读小结');
  expect(attachments).toHaveLength(9);
  // Eight pictures come first, at 0 to 7, so index 8 is the document.
  const { objectKey } = world.postUploads.find(({ id }) => id === attachments[8]!.id)!;
  expect(Buffer.from(world.storage.arrived(objectKey)!.read()).toString()).toBe('十二月的三本书');
  // Until this decision the post waits in the review queue and isn't in the plaza.
  world.later.decide('plaza review');
  await tab('广场').click();
  await phone.page.getByTestId('plaza-card').first().waitFor();
  // The plaza keeps what it has loaded, so the new post shows under a filter that wasn't open yet.
  await tab('筛选图文').click();
  await text('十一月共读小结').waitFor();
});

test('a notice reaches the members', async () => {
  const { notifications, accounts } = phone.sandbox.world;
  await tab('发布').click();
  await text('立即发布').waitFor();
  await tab('通知').click();
  await field('通知标题').fill('周六改期');
  await field('通知内容').fill('改到周日下午两点。');
  await tick('我已确认通知内容和接收范围');
  await button('确认发布通知').click();
  // The number of members isn't fixed here; what matters is that one of them, checked below, has
  // the notice.
  await text(/^通知已发送给 \d+ 位当前有效成员$/).waitFor();
  expect(notifications.of(accounts.chen.id)[0]?.title).toBe('周六改期');
});

test('a paid post whose reply is lost exists once, and the form stays locked after a restart', async () => {
  const { faults, world } = phone.sandbox;
  // The test before left the publishing page on its notice form.
  await tab('图文').click();
  await button('立即发布').waitFor();
  await writePaidPost({
    title: '二十三本书的笔记',
    teaser: '先看目录。',
    body: '全部笔记在附件里。',
    yuan: '9.9',
  });
  phone.willPick([{ name: '笔记.txt', content: '第一本……' }]);
  await button('选择私有附件并上传').click();
  await text('笔记.txt · 可用于发布').waitFor();
  // The server stores the post, but the app gets no id for it and can't tell success from failure.
  faults.once('POST /communities/{id}/posts', { lost: 'after' });
  await publish();
  await text('发布结果尚未确认，草稿已保留。请先查看我的内容，暂不要再次发布。').waitFor();

  await phone.restart();
  await tab('发布').click();
  await text('尚未取得内容编号，请先在我的内容中核对，不要重复发布。').waitFor();
  // The restart mustn't open the form again: a second press would publish the same post twice.
  expect(await button('立即发布').isDisabled()).toBe(true);
  await phone.screenshot('publish-pending');
  await button('查看我的内容').click();
  await button('放弃并离开').click();
  await text('二十三本书的笔记').waitFor();
  // Searched by title, as the world holds other posts too. One match means that nothing was sent
  // again.
  const posts = world.posts.all.filter(({ title }) => title === '二十三本书的笔记');
  expect(posts).toHaveLength(1);
  // The private file, too, belongs to that one post.
  expect(world.paidFiles.filter(({ postId }) => postId === posts[0]!.id)).toHaveLength(1);
});
