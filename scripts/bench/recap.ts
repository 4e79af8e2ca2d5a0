/*
 * Compares a key pressed in the recap editor, holding a long text and thirty pictures, with one in
 * a bare text area holding the same text. The recap is changed in the sandbox before the app opens
 * it. `ready` puts the caret at the end, slows the page and starts its counters; then the two take
 * turns at forty keys. Besides the time of each key, the table shows how much of it went to
 * scripts and to layout.
 */
import type { Locator, Page } from 'playwright-core';

import { storedSession } from '../../journeys/storedValues';
import { PRODUCTION_WEB_ORIGIN } from '../../src/core/settings';
import { openBrowserPhones } from '../browserPhones';
import type { Bench } from '../measure';
import { pressKey, shareOf, slowProcessor } from '../pageTimes';

const slowdown = 4;
const keys = 40;
const paragraph = '那天来了六十多人，椅子不够，后到的就坐在窗台上。'.repeat(6) + '\n\n';
/** The keys that are pressed fill it up to its limit. */
const body = paragraph.repeat(400).slice(0, 50_000 - keys);

async function ready(page: Page, field: Locator) {
  await field.click();
  await page.keyboard.press('Control+End');
  const devtools = await slowProcessor(page, slowdown);
  // Counted on the page's own thread, which other work on the machine hardly changes.
  await devtools.send('Performance.enable', { timeDomain: 'threadTicks' });
  // The counters are running totals in seconds, divided by the number of keys: 0.8 s of scripts
  // over 40 keys is 20 ms each. So it's right only once all the keys have been pressed.
  async function spent() {
    const { metrics } = await devtools.send('Performance.getMetrics');
    const perKey = (wanted: string) =>
      Math.round((metrics.find(({ name }) => name === wanted)!.value * 1000) / keys);
    return { 'scripts, ms': perKey('ScriptDuration'), 'layout, ms': perKey('LayoutDuration') };
  }
  return { page, field, spent, times: [] as number[] };
}

export const bench: Bench = async () => {
  const phones = await openBrowserPhones();
  const { sessions, accounts, activities, recaps } = phones.sandbox.world;
  const { id, title, communityId } = activities.titled('读书会两周年');
  const recap = recaps.of(id)!;
  // The recap needs at least one picture, which then stands in the list thirty times as the same
  // object.
  Object.assign(recap, { body, media: Array(30).fill(recap.media[0]) });

  const { page: bare } = await phones.open({});
  await bare.setContent(
    `<meta charset="utf-8"><textarea style="width: 300px; height: 280px; font-size: 16px">${body}</textarea>`,
  );
  const { page } = await phones.open(storedSession(sessions.open(accounts.lin)));
  await page.goto(`${PRODUCTION_WEB_ORIGIN}/#manageActivities/${communityId}`);
  await page.getByPlaceholder('筛选已载入活动名称').fill(title);
  await page.getByLabel(`管理活动 ${title}`).click();
  await page.getByLabel('编辑活动回顾').click();
  // Made one after the other, and kept in this order for the turns and the table.
  const subjects = {
    'a bare text area': await ready(bare, bare.locator('textarea')),
    'the editor, with 30 pictures': await ready(page, page.getByLabel('回顾正文')),
  };

  // They take turns, so that whatever else the machine does slows them alike.
  for (let key = 0; key < keys; key++) {
    for (const subject of Object.values(subjects)) {
      await subject.page.bringToFront();
      subject.times.push(await pressKey(subject.page, subject.field));
    }
  }

  const rows: Record<string, Record<string, number>> = {};
  // Comes before the phones are closed, because `spent` still asks the open pages for their
  // counters.
  for (const [name, { times, spent }] of Object.entries(subjects)) {
    rows[name] = {
      'middle, ms': shareOf(times, 0.5),
      '9 of 10 under, ms': shareOf(times, 0.9),
      ...(await spent()),
    };
  }
  await phones.close();
  return {
    title: `A key pressed in a recap of 50,000 characters, on a processor slowed ${slowdown} times`,
    rows,
  };
};
