/*
 * Fills in the base form of a merchant's onboarding where saving isn't open yet, keeps it on the
 * phone and reopens it with the switches on. There it is saved, and the reply is lost. The query
 * shows the platform's current subject but leaves the earlier save marked as unverified.
 */
import { expect, test } from 'vitest';

import { startPhone } from './phone';

const phone = startPhone();
const { world, faults, sent } = phone.sandbox;
const { button, text } = phone;
/**
 * Takes only the whole label, so a longer one that contains it doesn't match as well.
 */
const field = (label: string) => phone.page.getByLabel(label, { exact: true });
const SAVE = 'PUT /merchant-payment-profiles/communities/{id}';

test('an owner keeps the base form over a restart, saves the subject, loses the reply and looks it up', async () => {
  const bench = `bench/onboarding/${world.communities.birds.id}`;
  await phone.signIn(world.accounts.named('苇间'));
  await phone.restart(`#ios/${bench}`);
  await text(/^主体资料保存暂未开放/).waitFor();
  await button('经营范围：数字内容').click();
  await field('法定代表人姓名').fill('沈苇');
  await field('经营地址').fill('杭州市西溪路 518 号');
  await field('商户简称').fill('观鸟笔记');
  await button('保留本机准备资料').click();
  await text(/^商家准备资料已保留在本机/).waitFor();

  await phone.restart(`#ios-open/${bench}`);
  await button('经营范围：数字内容 · 已选').waitFor();
  await button('同意商户入网及结算协议 · 未选').click();
  faults.once(SAVE, { lost: 'after' });
  await button('保存主体资料草稿').click();
  await button('确认保存主体草稿').click();
  await text('网络连接不稳定，请检查网络后重试').waitFor();
  await text(/^原主体保存结果待核对。/).waitFor();

  await button('查询当前平台主体').click();
  await text(/^当前平台主体：观鸟笔记工作室；.*原保存结果仍待核实/).waitFor();
  // Exactly one save went out, and it carries the name typed before the restart.
  expect(sent(SAVE)).toMatchObject([{ body: { legalRepresentativeName: '沈苇' } }]);
});
