import { expect, test } from 'vitest';

import { startPhone } from './phone';

const phone = startPhone();
const button = (name: string) => phone.page.getByRole('button', { name, exact: true }).first();
const text = (shown: string) => phone.page.getByText(shown, { exact: true }).first();

test('an own community opens from the directory as the current one, and leads back there', async () => {
  const { hiking } = phone.sandbox.world.communities;
  await phone.signIn();
  await phone.page.getByRole('tab', { name: '社群' }).click();
  await button('发现更多').click();
  await button(hiking.name).click();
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
  const { page } = phone;
  const title = '一个人走山，我会提前做的七件事';
  const place = async () => (await button(title).boundingBox())?.y;
  await page.mouse.move(195, 500);
  while (!(await button(title).isVisible())) await page.mouse.wheel(0, 400);
  await button(title).scrollIntoViewIfNeeded();
  const before = await place();
  await button(title).click();
  await page.getByRole('heading', { name: title }).waitFor();
  await page.goBack();
  await expect.poll(place).toBe(before);
});

test('a community chosen on another tab is the one that its own tab shows next', async () => {
  const { page, sandbox } = phone;
  const tab = (name: string) => page.getByRole('tab', { name, exact: true });
  await tab('广场').click();
  await page.getByTestId('community-switcher-trigger').click();
  await page.getByRole('button', { name: `${sandbox.world.communities.reading.name} 身份` }).click();
  await tab('社群').click();
  await button('旧书店要关了').waitFor();
});
