import { expect, test } from 'vitest';

import { startPhone } from './phone';

const phone = startPhone();
const { button, text } = phone;
const { world, faults, sent } = phone.sandbox;

test('a keyed application loses its reply and is found again after a restart', async () => {
  const home = `#ios-open/community/${world.communities.birds.id}`;
  await phone.signIn();
  await phone.restart(home);
  await phone.page.getByRole('checkbox', { name: '同意社群加入协议' }).click();
  faults.once('POST /communities/{id}/join-operations/{key}', { lost: 'after' });
  await button('提交入群申请').click();
  await text('原入群请求已保留，请查询原结果；不会重复提交。').waitFor();
  await phone.restart(home);
  await button('查询原入群请求').click();
  await expect.poll(() => sent('GET /communities/{id}/join-operations/{key}')).toHaveLength(1);
  await text('当前申请正在等待审核').waitFor();
  expect(world.joinOperations).toHaveLength(1);
});

test('diamonds are bought by contract at the cashier', async () => {
  const { availableDiamonds } = world.diamonds.of(world.accounts.lin.id);
  await phone.restart('#ios/bench/diamond-contract');
  await button('选择100元').click();
  const cashier = await phone.cashierAfter(button('微信充值'));
  await cashier.leaveBy('付款');
  await text('已确认到账').waitFor();
  await text(String(availableDiamonds + 10_000)).waitFor();
});
