import type { ElementHandle, Locator, Page } from 'playwright-core';

export const frames = 300;
export const pointsPerFrame = 60;

/** Slows the page's processor this many times, for as long as the session that it answers stays attached. */
export async function slowProcessor(page: Page, rate: number) {
  const devtools = await page.context().newCDPSession(page);
  await devtools.send('Emulation.setCPUThrottlingRate', { rate });
  return devtools;
}

/** What scrolls on a page. */
export type List = ElementHandle<Element>;

/** How long each frame took, the longest first. */
export const scroll = (list: List) =>
  list.evaluate(
    async (element, { frames, pointsPerFrame }) => {
      const times: number[] = [];
      let last = await new Promise(requestAnimationFrame);
      while (times.length < frames) {
        element.scrollTop += pointsPerFrame;
        const now = await new Promise(requestAnimationFrame);
        times.push(now - last);
        last = now;
      }
      return times.sort((a, b) => b - a);
    },
    { frames, pointsPerFrame },
  );

/** Milliseconds from a key going down until the frame that shows it has been drawn. */
export async function pressKey(page: Page, field: Locator): Promise<number> {
  const watch = await field.evaluateHandle((element) => ({
    shown: new Promise<number>((resolve) => {
      element.addEventListener(
        'keydown',
        ({ timeStamp }) =>
          element.addEventListener(
            'input',
            () => requestAnimationFrame(() => setTimeout(() => resolve(performance.now() - timeStamp))),
            { once: true },
          ),
        { once: true },
      );
    }),
  }));
  await page.keyboard.press('a');
  return watch.evaluate(({ shown }) => shown);
}

/** The time under which this share of them lies. */
export const shareOf = (times: number[], share: number) =>
  Math.round(times.sort((a, b) => a - b)[Math.floor(times.length * share)]!);

/** The size of the scripts that the page has loaded. */
export const scriptBytes = (page: Page) =>
  page.evaluate(() =>
    (performance.getEntriesByType('resource') as PerformanceResourceTiming[])
      .filter(({ name }) => name.endsWith('.js'))
      .reduce((sum, { decodedBodySize }) => sum + decodedBodySize, 0),
  );
