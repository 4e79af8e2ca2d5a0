import { expect, test } from 'vitest';

import { startPhone } from './phone';

const phone = startPhone();

test('a list of the kit comes back to the place of each key', async () => {
  await phone.restart('#gallery?page=ios');
  await phone.tab('社群').click();
  const list = phone.page.getByTestId('virtualized-screen');
  const offset = () => list.evaluate(({ scrollTop }) => scrollTop);
  await phone.page.getByText('第 20 条').waitFor();
  await list.evaluate((element) => (element.scrollTop = 1200));
  // Scrolling is sampled ten times a second.
  await phone.page.waitForTimeout(300);
  await phone.tab('我的').click();
  await expect.poll(offset).toBe(0);
  await phone.tab('社群').click();
  await expect.poll(offset).toBe(1200);
});
