/*
 * Finds the longest frame while someone uses the member list of a community of 5,000 on a slowed
 * processor. `watchFrames` leaves a loop running in the page that notes the time between frames,
 * and the function it answers empties that record, acts, and reads the maximum. The acts share one
 * page and run in the order written, so the search starts from the sixth page of members.
 */
import type { Page } from 'playwright-core';

import { storedSession } from '../../journeys/storedValues';
import { memberCount } from '../../sandbox/world/communities';
import { PRODUCTION_WEB_ORIGIN } from '../../src/core/settings';
import { openBrowserPhones } from '../browserPhones';
import type { Bench } from '../measure';
import { slowProcessor } from '../pageTimes';

const MEMBERS = 5000;
const SLOWDOWN = 4;
const LIMIT_MS = 100;

/** Answers a function that tells the longest frame of whatever it's given to do. */
async function watchFrames(page: Page) {
  // tsx wraps a function's inner functions in this helper, which the page lacks.
  await page.evaluate('window.__name = (made) => made');
  // The handle and `note` refer to the same array, which stays in the page.
  const frames = await page.evaluateHandle(() => {
    const all: number[] = [];
    let last = performance.now();
    function note(): void {
      all.push(performance.now() - last);
      last = performance.now();
      requestAnimationFrame(note);
    }
    note();
    return all;
  });
  await slowProcessor(page, SLOWDOWN);
  return async (act: () => Promise<unknown>) => {
    // Emptied in place, because `note` keeps adding to this very array and would never fill a new
    // one.
    await frames.evaluate((all) => void all.splice(0));
    await act();
    // Lets in the frames that the last step caused. They would otherwise be missed, or fall to the
    // next act.
    await page.waitForTimeout(300);
    const longest = await frames.evaluate((all) => Math.max(...all));
    return { 'longest frame, ms': Math.round(longest), 'at most': LIMIT_MS };
  };
}

export const bench: Bench = async () => {
  const phones = await openBrowserPhones();
  const { sessions, accounts, communities } = phones.sandbox.world;
  // Adds just the difference: a count of 120 would need 4,880 more. It's done before the page
  // opens, so the page never shows the smaller number.
  communities.reading.otherMembers += MEMBERS - memberCount(communities.reading);
  try {
    const { page } = await phones.open(storedSession(sessions.open(accounts.lin)));
    await page.goto(`${PRODUCTION_WEB_ORIGIN}/#communityMembers/${communities.reading.id}`);
    // Finding something by its role would itself take the page several frames.
    const labelled = (label: string) => page.locator(`[aria-label="${label}"]`);
    // Looks every 100 ms and not on every frame, which would add work to the frames being
    // measured.
    const shows = (text: string) =>
      page.waitForFunction((sought) => document.body.textContent?.includes(sought), text, { polling: 100 });
    await shows(`共 ${MEMBERS} 位成员 · 第 1 页`);
    // The wheel turns whatever is under the pointer, so the pointer has to be over the list first.
    await page.mouse.move(195, 500);
    const during = await watchFrames(page);
    const rows = {
      'doing nothing': await during(() => page.waitForTimeout(1000)),
      scrolling: await during(async () => {
        // Twenty steps down make 1,600 points, and twenty up undo them.
        for (let step = 0; step < 40; step++) await page.mouse.wheel(0, step < 20 ? 80 : -80);
      }),
      'turning five pages': await during(async () => {
        for (let number = 2; number <= 6; number++) {
          await labelled('下一页').click();
          // Waits for the new page's number before the next click, so each of the five turns is
          // really made.
          await shows(`第 ${number} 页`);
        }
      }),
      'typing a search': await during(() => labelled('搜索成员').pressSequentially('2041', { delay: 150 })),
      searching: await during(async () => {
        await labelled('查询成员').click();
        await shows('第 1 页');
      }),
    };
    return { title: `A community of 5,000 members on a processor slowed ${SLOWDOWN} times`, rows };
  } finally {
    await phones.close();
  }
};
