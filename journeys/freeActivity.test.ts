import { expect, test } from 'vitest';

import { endRegistration, register } from '../sandbox/world/registrations';
import { startPhone } from './phone';

const phone = startPhone();
const { button, field, text } = phone;
const REGISTER = 'POST /activities/{id}/register';

async function openActivity(id: string) {
  await phone.openLink(`activities/${id}`);
  await button('查看票种与报名条件').click();
}

test('a member loses the last seat and the reply, waits, moves up and cancels', async () => {
  const { world, faults, sent } = phone.sandbox;
  const activity = world.activities.titled('去菜场认菜');
  await phone.signIn(world.accounts.lin);
  await openActivity(activity.id);
  await text(/跟着走 · 免费 · 剩余 1/).click();
  await field('参加人姓名').fill('林小满');
  await field('参加人手机号').fill('13800000001');

  const quicker = register(world, world.accounts.zhou, activity);
  faults.once(REGISTER, { lost: 'after' });
  await button('确认免费报名').click();
  await text('原报名结果尚未确认，记录已保留；不会自动重试或付款').waitFor();
  await text(/^报名状态：候补/).waitFor();

  endRegistration(world, quicker);
  await phone.restart();
  await phone.tab('社群').waitFor();
  await openActivity(activity.id);
  await text('原报名已核对，请以当前报名状态为准').waitFor();
  await text(/^签到码：/).waitFor();

  await button('取消免费报名').click();
  await button('确认取消').click();
  await text('免费报名已取消').waitFor();
  await text('报名历史').waitFor();
  expect(sent(REGISTER)).toHaveLength(1);
  expect(activity.tickets[0]?.remaining).toBe(1);
});
