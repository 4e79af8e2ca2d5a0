/*
 * Takes one paid draft from editing to sale, through the app's own screens. The draft's id, read
 * from the sandbox's world, leads from the author's edit page to the published post that another
 * member opens and buys. Two replies go missing on the way, one for the save and one for the
 * publishing, and the request log then shows whether the app sent anything twice.
 */
import { expect, test } from 'vitest';

import { startPhone } from './phone';

const phone = startPhone();
const { button, field, text } = phone;

test('an author adds a private file to a paid draft, loses the reply and publishes; another member buys it', async () => {
  const { faults, sent, world } = phone.sandbox;
  const { id } = world.unpublishedPosts.find(({ paid }) => paid)!;
  await phone.signIn();
  await phone.restart(`#postEdit/${id}`);
  // The price is typed in yuan and paid in diamonds: 0.5 becomes the 50 in the last check.
  await field('0.01–1000').fill('0.5');
  await phone.page.getByRole('checkbox', { name: '添加本机就绪私有附件' }).click();
  phone.willPick([{ name: '提问清单.txt', content: '你在哪一页停下来了？' }]);
  await button('选择私有附件并上传').click();
  await text('提问清单.txt · 可用于发布').waitFor();

  // The save takes effect, and the app is killed before it hears so.
  const answer = faults.hold('PATCH /posts/{id}');
  await button('保存修改').click();
  await expect.poll(() => sent('PATCH /posts/{id}')).toHaveLength(1);
  await phone.restart();
  // Let go after the restart, so the page that asked is gone and the app has to find out by
  // itself.
  answer();
  await phone.restart(`#postEdit/${id}`);
  await text('已确认修改保存成功，尚未自动发布。').waitFor();
  await phone.page.getByRole('checkbox', { name: '添加本机就绪私有附件' }).click();
  await button('选择私有附件并上传').waitFor();
  // The upload button shows that this part of the form is open, so a count of zero means that the
  // saved file is no longer offered as a new one.
  expect(await text('提问清单.txt · 可用于发布').count()).toBe(0);
  await phone.page.getByRole('checkbox', { name: '添加本机就绪私有附件' }).click();

  faults.once('POST /posts/{id}/publish', { lost: 'after' });
  await button('发布已保存草稿').click();
  await button('确认发布').click();
  await text('已确认原内容发布成功。').waitFor();
  expect(sent('PATCH /posts/{id}')).toHaveLength(1);

  await phone.signIn(world.accounts.chen);
  await phone.openLink(`posts/${id}`);
  await button('钻石支付').click();
  await button('确认').click();
  await button('下载 提问清单.txt').click();
  // The wait for the popup starts before the press, or a quick popup could be missed.
  const [browser] = await Promise.all([phone.page.waitForEvent('popup'), button('确认下载').click()]);
  await browser.getByText('你在哪一页停下来了？').waitFor();
  expect(world.postPurchases).toMatchObject([{ postId: id, diamondAmount: 50 }]);
});
