/*
 * Compares scrolling through the app's plaza with scrolling through plain paragraphs of the same
 * number, both on a slowed processor. The sandbox's plaza is lengthened before any page opens,
 * then each list is loaded at full speed, slowed and put back to its top. The two take turns at
 * five passes, and the plaza is finally left for a post and returned to, to see whether it keeps
 * its place.
 */
import type { Page } from 'playwright-core';

import { storedSession } from '../../journeys/storedValues';
import type { Sandbox } from '../../sandbox/sandbox';
import type { World } from '../../sandbox/world';
import { PRODUCTION_WEB_ORIGIN } from '../../src/core/settings';
import { openBrowserPhones } from '../browserPhones';
import type { Bench } from '../measure';
import { frames, type List, pointsPerFrame, scroll, slowProcessor } from '../pageTimes';

const entries = 1000;
const slowdown = 4;
/**
 * Odd, so that there is a middle pass: index 2 of five.
 */
const passes = 5;

/** Repeats the entries that there are. */
function lengthenPlaza({ plaza }: World): void {
  // A copy, because `plaza.all` itself grows in the loop. With three known entries the fourth
  // repeats the first. There has to be at least one to repeat.
  const known = [...plaza.all];
  while (plaza.all.length < entries) {
    const entry = known[plaza.all.length % known.length]!;
    // Each repeat gets an id of its own, so no two entries are taken for the same one.
    plaza.all.push({ ...entry, submissionId: crypto.randomUUID() });
  }
  // Cuts the list down if it held more than that to begin with.
  plaza.all.length = entries;
}

/** The app's plaza with all its entries loaded. */
async function openPlaza(page: Page, sandbox: Sandbox): Promise<List> {
  await page.goto(PRODUCTION_WEB_ORIGIN);
  await page.getByTestId('plaza-card').first().waitFor();
  const list = await page.evaluateHandle(() =>
    document.querySelector('[data-testid=plaza-card]')!.closest('[style*=overscroll]')!,
  );
  // Each jump to the end makes the app ask for more, until the sandbox has counted 1,000 / 20 = 50
  // requests. The count tells what was asked for, not what is drawn.
  while (sandbox.sent('GET /plaza').length < entries / 20) {
    await list.evaluate((element) => (element.scrollTop = element.scrollHeight));
    await page.waitForTimeout(20);
  }
  return list;
}

/** The least that a browser has to draw for as many entries. */
async function openPlainText(page: Page): Promise<List> {
  const entry = '<p style="height: 200px">周末一起读完一本书，再聊聊各自的想法。</p>';
  await page.setContent(`<!doctype html><meta charset="utf-8">${entry.repeat(entries)}`);
  return page.evaluateHandle(() => document.scrollingElement!);
}

/** Slow only from here on: loading isn't measured. */
async function slowDown(page: Page, list: List) {
  await slowProcessor(page, slowdown);
  await list.evaluate((element) => (element.scrollTop = 0));
  // Leaves time for what loading and the jump to the top set off, so that it doesn't fall into the
  // first pass.
  await page.waitForTimeout(2000);
  return { page, list, results: [] as number[][] };
}

/** How far the list has moved for someone who opened a post from it and came back. */
async function movedByLeaving({ page, list }: { page: Page; list: List }): Promise<number> {
  const place = () => list.evaluate((element) => element.scrollTop);
  const cards = page.getByTestId('plaza-card');
  // The first card that starts more than 150 points below the top of the window.
  const shown = await cards.evaluateAll((all) =>
    all.findIndex((card) => card.getBoundingClientRect().top > 150),
  );
  const before = await place();
  await cards.nth(shown).click({ position: { x: 100, y: 3 } });
  // Has to come before going back: the card is still visible just after the click, so the later
  // wait for it would otherwise prove nothing.
  await cards.nth(shown).waitFor({ state: 'hidden' });
  await page.goBack();
  await cards.nth(shown).waitFor();
  return Math.abs((await place()) - before);
}

export const bench: Bench = async () => {
  const phones = await openBrowserPhones();
  const { sandbox } = phones;
  const { sessions, accounts } = sandbox.world;
  lengthenPlaza(sandbox.world);
  // `openPlainText` fits here too, as it simply ignores the sandbox.
  const open = async (openList: typeof openPlaza) => {
    const { page } = await phones.open(storedSession(sessions.open(accounts.lin)));
    return slowDown(page, await openList(page, sandbox));
  };
  const text = await open(openPlainText);
  const plaza = await open(openPlaza);
  // They take turns, so that whatever else the machine does slows them alike.
  for (let pass = 0; pass < passes; pass++) {
    for (const { page, list, results } of [text, plaza]) {
      await page.bringToFront();
      results.push(await scroll(list));
    }
  }
  // The plaza went last in each turn, so its page is still in front.
  const moved = await movedByLeaving(plaza);
  await phones.close();

  const row = ({ results }: { results: number[][] }) => {
    const middle = (values: number[]) => Math.round(values.sort((a, b) => a - b)[(passes - 1) / 2]!);
    // `sort` changes the array it's given, which is harmless here since `map` has just made it.
    return {
      'longest frame, ms': middle(results.map((times) => times[0]!)),
      'in the calmest pass, ms': Math.round(Math.min(...results.map((times) => times[0]!))),
      '95 of 100 under, ms': middle(results.map((times) => times[frames * 0.05]!)),
    };
  };
  return {
    title: `${entries} entries, scrolled ${pointsPerFrame} points a frame on a processor slowed ${slowdown} times`,
    rows: {
      'plain text': row(text),
      plaza: { ...row(plaza), 'moved by a look at a post': moved },
    },
  };
};
