import { expect, test } from 'vitest';

import { startPhone } from './phone';

const phone = startPhone();
const { button, heading, text } = phone;

test('a member unlocks a post, loses the reply, finds it paid after a restart, and opens its file', async () => {
  const { faults, sent, world } = phone.sandbox;
  const { id, paid } = world.posts.titled('一个人走山，我会提前做的七件事');
  const wallet = world.diamonds.of(world.accounts.lin.id);
  const before = wallet.availableDiamonds;
  await phone.signIn();
  await phone.openLink(`posts/${id}`);
  await button('支付与权益详情').click();
  await text('继续将创建待付款订单，不会立即扣款。').waitFor();

  faults.once('POST /posts/{id}/diamond-purchase', { lost: 'after' });
  await button('钻石支付').click();
  await button('确认').click();
  await expect.poll(() => world.postPurchases).toHaveLength(1);

  await phone.restart();
  await phone.page.getByTestId('plaza-card').first().waitFor();
  await phone.openLink(`posts/${id}`);
  await text('已确认购买结果，正在按最新查看权限显示内容。').waitFor();
  await heading('已授权内容').waitFor();
  expect(wallet.availableDiamonds).toBe(before - paid!.diamondAmount);
  expect(new Set(sent('POST /posts/{id}/diamond-purchase').map(({ key }) => key)).size).toBe(1);

  await button('下载 行程卡模板.txt').click();
  const [browser] = await Promise.all([phone.page.waitForEvent('popup'), button('确认下载').click()]);
  await browser.getByText('最晚几点报平安').waitFor();
});
