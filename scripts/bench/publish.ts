/*
 * Times keys pressed in the publish form when it's as full as it can be, against a bare text area
 * holding the same text. `fillForm` prepares the app's page at full speed, and `typeInto` then
 * slows one page, presses forty keys in one field and lets go of it. The three fields are measured
 * one after another.
 */
import type { Locator, Page } from 'playwright-core';

import { drawnPictures } from '../../journeys/drawnPictures';
import { createSheets } from '../../journeys/sheets';
import { storedSession } from '../../journeys/storedValues';
import { PRODUCTION_WEB_ORIGIN } from '../../src/core/settings';
import { openBrowserPhones } from '../browserPhones';
import type { Bench } from '../measure';
import { pressKey, shareOf, slowProcessor } from '../pageTimes';

const slowdown = 4;
const keys = 40;
const LIMIT_MS = 50;

const paragraph = `${'周末一起读完一本书，再聊聊各自的想法。'.repeat(10)}\n`;
/**
 * Leaves room for the keys: 49,960 characters and 40 more make 50,000. A paragraph has 191, so 300
 * of them are 57,300, enough to cut from.
 */
const longest = paragraph.repeat(300).slice(0, 50_000 - keys);

/** Nine pictures, and both texts of a paid post at their longest. */
async function fillForm(page: Page) {
  const button = (name: string) => page.getByRole('button', { name });
  const field = (placeholder: string) => page.getByPlaceholder(placeholder);
  await page.goto(PRODUCTION_WEB_ORIGIN);
  await page.getByRole('tab', { name: '发布' }).click();
  const body = field('分享观点、方法、案例或社群动态…');
  await body.fill(longest);
  // The pictures are lined up before the button is clicked, so they're ready when the app asks for
  // them.
  createSheets(() => page).willPick(await drawnPictures(page, 9));
  await button('选择图片（0/9）').click();
  // The button's own count tells that all nine have arrived.
  await button('选择图片（9/9）').waitFor();
  await page.getByRole('checkbox', { name: '设置为付费图文' }).click();
  await field('填写付费解锁后的正文').fill(longest);
  return { title: field('标题'), body };
}

/** The time from each key to the end of the frame that shows it. */
async function typeInto(field: Locator) {
  const page = field.page();
  await page.bringToFront();
  // Puts the caret after the last character, so the keys add to the end of the text.
  await field.press('Control+End');
  const devtools = await slowProcessor(page, slowdown);
  const times: number[] = [];
  while (times.length < keys) times.push(await pressKey(page, field));
  // The title and the body are on one page, so each call ends its own session before the next
  // begins another.
  await devtools.detach();
  return {
    'middle key, ms': shareOf(times, 0.5),
    '9 of 10 under, ms': shareOf(times, 0.9),
    'at most': LIMIT_MS,
  };
}

export const bench: Bench = async () => {
  const phones = await openBrowserPhones();
  const { sessions, accounts } = phones.sandbox.world;
  try {
    const { page, context } = await phones.open(storedSession(sessions.open(accounts.lin)));
    const { title, body } = await fillForm(page);
    // Opened once the form is full, and brought to the front by `typeInto` when its turn comes.
    const plain = await context.newPage();
    await plain.setContent(
      `<meta charset="utf-8"><textarea style="width: 100%" rows="6">${longest}</textarea>`,
    );
    return {
      title: `A key pressed in the full publish form, on a processor slowed ${slowdown} times`,
      rows: {
        'a bare text area with the same text': await typeInto(plain.locator('textarea')),
        'the title': await typeInto(title),
        'the body of 50,000 characters': await typeInto(body),
      },
    };
  } finally {
    await phones.close();
  }
};
