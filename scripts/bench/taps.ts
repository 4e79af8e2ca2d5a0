import { openBrowserPhones } from '../browserPhones';
import type { Bench } from '../measure';
import { scriptBytes, shareOf, slowProcessor } from '../pageTimes';
import { allScenes, startAtStage } from './screens/openScenes';
import { allScreens, type Phones, startAtPlaza } from './screens/openScreens';

const slowdown = 4;
const tapsEach = 3;
/** Starting a phone takes longer than its tap, so the phones for this many screens start side by side. */
const screensAtOnce = 2;

/** Android's screens and the stage's scenes. A name also stands for those that go on after it with a slash. */
async function targetsOf(phones: Phones, names: string[]) {
  const { world } = phones.sandbox;
  const all = [
    ...(await allScreens(world)).map((to) => ({ ...to, start: () => startAtPlaza(phones, to.account) })),
    ...(await allScenes(world)).map((to) => ({ ...to, start: () => startAtStage(phones, to) })),
  ];
  const called = (word: string) => {
    const found = all.filter(({ name }) => `${name}/`.startsWith(`${word}/`));
    if (found.length) return found;
    throw new Error(`There is no place '${word}'; take one of: ${all.map(({ name }) => name).join(', ')}.`);
  };
  return names.length ? names.flatMap(called) : all;
}

export const bench: Bench = async (names) => {
  const phones = await openBrowserPhones();
  const results: { name: string; times: number[]; bytes: number }[] = [];
  try {
    const waiting = await targetsOf(phones, names);
    while (waiting.length) {
      // Each tap has a phone of its own, so that nothing has been loaded or warmed for it.
      const ready = await Promise.all(
        waiting.splice(0, screensAtOnce).map(async ({ name, route, start }) => ({
          name,
          route,
          started: await Promise.all(Array.from({ length: tapsEach }, start)),
        })),
      );
      for (const { name, route, started } of ready) {
        const times: number[] = [];
        let bytes = 0;
        for (const { context, page, tapTo } of started) {
          await page.evaluate(() => performance.clearResourceTimings());
          await slowProcessor(page, slowdown);
          times.push(await tapTo(route));
          bytes = await scriptBytes(page);
          await context.close();
        }
        results.push({ name, times, bytes });
      }
    }
  } finally {
    await phones.close();
  }
  const rows = results
    .map(({ name, times, bytes }) => ({
      name,
      ms: shareOf(times, 0.5),
      'slowest, ms': Math.round(Math.max(...times)),
      'scripts, KB': Math.round(bytes / 1000),
    }))
    .sort((a, b) => b.ms - a.ms);
  return {
    title: `From a tap on the plaza to a screen's first drawing, the middle of ${tapsEach} taps, on a processor slowed ${slowdown} times`,
    rows: Object.fromEntries(rows.map(({ name, ...figures }) => [name, figures])),
  };
};
