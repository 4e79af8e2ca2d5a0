import { expect, test } from 'vitest';

import { axeFindings } from './axe';
import { startPhone } from './phone';

const phone = startPhone();

async function openGallery(query: string) {
  await phone.restart(`#gallery?${query}`);
  await phone.button('确认报名').waitFor();
  return phone.page;
}

const controls = 'button, a, input, textarea, [role=button], [role=tab], [role=checkbox], [role=radio]';

test.each(['style=light', 'style=dark', 'style=goldglass', 'style=light&text=2'])(
  'every control has its name and state, is large enough and can be read: %s',
  async (query) => {
    const page = await openGallery(query);
    expect(await axeFindings(page)).toEqual([]);

    const small = await page.locator(controls).evaluateAll((elements) =>
      elements
        .map((element) => ({ element, box: element.getBoundingClientRect() }))
        .filter(({ box }) => Math.min(box.width, box.height) < 48)
        .map(({ element, box }) => `${element.outerHTML.slice(0, 120)}: ${box.width} by ${box.height}`),
    );
    expect(small).toEqual([]);
  },
);

test('the keyboard reaches and presses every control that is on', async () => {
  const page = await openGallery('motion=reduced');
  const enabled = await page
    .locator(controls)
    .evaluateAll((elements) => elements.filter((element) => element.ariaDisabled !== 'true').length);
  const reached = new Set<number>();
  for (let press = 0; press < enabled; press += 1) {
    await page.keyboard.press('Tab');
    const place = await page.evaluate(
      (selector) => [...document.querySelectorAll(selector)].indexOf(document.activeElement!),
      controls,
    );
    reached.add(place);
  }
  expect(reached.size).toBe(enabled);

  await page.getByRole('button', { name: '提交后暂时停用' }).focus();
  await page.keyboard.press('Enter');
  await page.getByRole('button', { name: '正在提交…', disabled: true }).waitFor();
});
