import { expect, test } from 'vitest';

import { startPhone } from './phone';

const phone = startPhone();

test('whoever comes back from a post reads on at the same place', async () => {
  await phone.signIn();
  const { page, sandbox } = phone;
  const cards = page.getByTestId('plaza-card');
  await cards.first().waitFor();
  const asked = () => sandbox.log.filter(({ path }) => path === '/plaza').length;

  await page.mouse.move(200, 500);
  while (asked() < 3) {
    await page.mouse.wheel(0, 1500);
    await page.waitForTimeout(100);
  }
  await page.getByTestId('screen-loading-more-indicator').waitFor({ state: 'detached' });
  const places = () =>
    cards.evaluateAll((elements) =>
      elements
        .filter((element) => element.checkVisibility({ visibilityProperty: true }))
        .map((element) => ({
          top: Math.round(element.getBoundingClientRect().top),
          // Not its numbers: the post itself tells newer ones.
          text: element.textContent.slice(0, 30),
        }))
        .filter(({ top }) => top > 120 && top < 700),
    );
  await expect.poll(async () => (await places()).length).toBeGreaterThan(1);
  const before = await places();
  const questions = asked();

  await page.mouse.click(60, before[1]!.top + 75);
  await expect.poll(places).toEqual([]);
  await page.goBack();
  await expect.poll(places).toEqual(before);
  expect(asked()).toBe(questions);
});
