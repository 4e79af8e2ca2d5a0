import type { Locator, Page } from 'playwright-core';

import { storedSession } from '../../journeys/storedValues';
import { PRODUCTION_WEB_ORIGIN } from '../../src/core/settings';
import { openBrowserPhones } from '../browserPhones';
import type { Bench } from '../measure';
import { slowProcessor } from '../pageTimes';

const slowdown = 4;
const moves = 120;
const passes = 5;

/** The app's slider, in goldglass, which is the costliest style to draw. */
async function openAppearance(page: Page): Promise<Locator> {
  await page.goto(`${PRODUCTION_WEB_ORIGIN}/#settings`);
  await page.getByRole('button', { name: /^外观/ }).click();
  return page.getByRole('slider', { name: '透明度' });
}

/** The browser's own slider with its value beside it. */
async function openPlainRange(page: Page): Promise<Locator> {
  await page.setContent(
    '<!doctype html><meta name="viewport" content="width=device-width"><p id="shown">50</p><input type="range" style="width: 90%" oninput="shown.textContent = value">',
  );
  return page.getByRole('slider');
}

/** Drags from end to end, and answers how long each frame took until the finger lifted, the longest first. */
async function drag(page: Page, slider: Locator): Promise<number[]> {
  const { x, y, width, height } = (await slider.boundingBox())!;
  const moveTo = (step: number) => page.mouse.move(x + 2 + ((width - 4) * step) / moves, y + height / 2);
  await moveTo(0);
  const frames = await page.evaluateHandle(() => {
    const watch = { times: [] as number[], isOver: false };
    void (async () => {
      for (let last = await new Promise(requestAnimationFrame); !watch.isOver;) {
        const now = await new Promise(requestAnimationFrame);
        watch.times.push(now - last);
        last = now;
      }
    })();
    return watch;
  });
  await page.mouse.down();
  for (let step = 1; step <= moves; step++) await moveTo(step);
  const times = await frames.evaluate((watch) => {
    watch.isOver = true;
    return watch.times;
  });
  const reached = (await slider.getAttribute('aria-valuenow')) ?? (await slider.inputValue());
  if (reached !== '100') throw new Error(`The slider ended at ${reached}.`);
  await moveTo(moves / 2);
  await page.mouse.up();
  await page.waitForTimeout(500);
  return times.sort((a, b) => b - a);
}

export const bench: Bench = async () => {
  const phones = await openBrowserPhones();
  const { sessions, accounts } = phones.sandbox.world;
  async function open(openSlider: typeof openAppearance) {
    const { page } = await phones.open(storedSession(sessions.open(accounts.lin)));
    const slider = await openSlider(page);
    await slowProcessor(page, slowdown);
    await page.waitForTimeout(1000);
    return { page, slider, results: [] as number[][] };
  }
  const plain = await open(openPlainRange);
  const app = await open(openAppearance);
  // They take turns, so that whatever else the machine does slows them alike.
  for (let pass = 0; pass < passes; pass++) {
    for (const { page, slider, results } of [plain, app]) {
      await page.bringToFront();
      results.push(await drag(page, slider));
    }
  }
  await phones.close();

  const row = ({ results }: typeof app) => {
    const middle = (values: number[]) => Math.round(values.sort((a, b) => a - b)[(passes - 1) / 2]!);
    return {
      'longest frame, ms': middle(results.map((times) => times[0]!)),
      'in the calmest pass, ms': Math.round(Math.min(...results.map((times) => times[0]!))),
      '95 of 100 under, ms': middle(results.map((times) => times[Math.floor(times.length * 0.05)]!)),
    };
  };
  return {
    title: `A slider dragged in ${moves} moves on a processor slowed ${slowdown} times; a frame may take 50 ms`,
    rows: { 'the browser’s own': row(plain), 透明度: row(app) },
  };
};
