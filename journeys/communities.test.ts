import { expect, test } from 'vitest';

import { startPhone } from './phone';

const phone = startPhone();
const { button, heading, tab, text } = phone;
const { hiking, reading } = phone.sandbox.world.communities;

test('an own community opens from the directory as the current one, and leads back there', async () => {
  await phone.signIn();
  await tab('社群').click();
  await button('发现更多').click();
  await button(hiking.name).first().click();
  await text('共 26 条内容').waitFor();
  const reads = phone.sandbox.log.filter(({ path }) => path === `/communities/${hiking.id}`);
  expect(reads).toHaveLength(1);

  await button('返回').click();
  await text('发现更多社群').waitFor();
  await button('返回当前社群').click();
  await text('当前社群的图文、活动与课堂').waitFor();
  await text('共 26 条内容').waitFor();
});

test('who comes back from something in the community finds it at the same place', async () => {
  const title = '一个人走山，我会提前做的七件事';
  const isBackAtPlace = await phone.openRow(button(title));
  await heading(title).waitFor();
  await phone.page.goBack();
  await isBackAtPlace();
});

test('a community chosen on another tab is the one that its own tab shows next', async () => {
  await tab('广场').click();
  await phone.switchCommunity(reading.name);
  await tab('社群').click();
  await button('旧书店要关了').waitFor();
});
