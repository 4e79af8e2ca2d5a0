import { expect, test } from 'vitest';

import { startPhone } from './phone';

const phone = startPhone();
const { button, tab, text } = phone;

async function openCommunity(name: string) {
  await tab('社群').click();
  await text(name).first().click();
}
const agree = () => phone.page.getByRole('checkbox', { name: '同意社群加入协议' }).click();

test('a newcomer joins a community, leaves it again, and is let into another one', async () => {
  const { accounts, communities, joinApplications } = phone.sandbox.world;
  const { zhou } = accounts;
  const { garden, hiking } = communities;
  const isIn = ({ members }: typeof garden) => members.some(({ accountId }) => accountId === zhou.id);
  for (const community of communities.of(zhou.id)) {
    community.members = community.members.filter(({ accountId }) => accountId !== zhou.id);
  }
  await phone.signIn(zhou);

  await openCommunity(garden.name);
  await agree();
  await button('免费加入').click();
  await button('退出社群').waitFor();
  expect(isIn(garden)).toBe(true);
  await text(/^共 \d+ 条内容$/).waitFor();
  await button('退出社群').click();
  await button('确认退出').click();
  await button('免费加入').waitFor();
  expect(isIn(garden)).toBe(false);

  await openCommunity(hiking.name);
  await agree();
  await phone.page.getByRole('textbox', { name: '入群申请说明' }).fill('周末想一起走步道');
  await button('提交入群申请').click();
  await text('申请状态：待审核').waitFor();
  expect(joinApplications.filter(({ applicantId }) => applicantId === zhou.id)).toMatchObject([
    { message: '周末想一起走步道' },
  ]);

  joinApplications.at(-1)!.status = 'approved';
  hiking.members.push({ accountId: zhou.id, role: 'member', capabilities: [] });
  await button('刷新申请状态').click();
  await button('退出社群').waitFor();
});
