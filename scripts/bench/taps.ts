import { openBrowserPhones } from '../browserPhones';
import type { Bench } from '../measure';
import { scriptBytes, slowProcessor } from '../pageTimes';
import { allScreens, startAtPlaza } from './screens/openScreens';

const slowdown = 4;

export const bench: Bench = async () => {
  const phones = await openBrowserPhones();
  const times: { name: string; time: number; bytes: number }[] = [];
  try {
    for (const { name, route, account } of await allScreens(phones.sandbox.world)) {
      // Each has a phone of its own, so that no other screen has loaded or warmed anything for it.
      const { context, page, tapTo } = await startAtPlaza(phones, account);
      await page.evaluate(() => performance.clearResourceTimings());
      await slowProcessor(page, slowdown);
      const time = await tapTo(route);
      times.push({ name, time, bytes: await scriptBytes(page) });
      await context.close();
    }
  } finally {
    await phones.close();
  }
  const rows = times
    .sort((a, b) => b.time - a.time)
    .map(({ name, time, bytes }) => [
      name,
      { ms: Math.round(time), 'scripts, KB': Math.round(bytes / 1000) },
    ]);
  return {
    title: `From a tap on the plaza to a screen's first drawing, on a processor slowed ${slowdown} times`,
    rows: Object.fromEntries(rows),
  };
};
