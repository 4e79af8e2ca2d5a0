import type { Browser } from 'playwright-core';

import { openGates, SOLVERS } from '../../journeys/gate';
import type { Bench } from '../measure';

const ROUNDS = 3;

export const bench: Bench = async () => {
  const gates = await openGates();
  async function seconds(solver: (typeof SOLVERS)[number], factor: number): Promise<string> {
    const times: number[] = [];
    for (let round = 0; round < ROUNDS; round++) {
      const { page, verify } = await gates.open(solver);
      const release = await slowDown(gates.browser, factor);
      const start = performance.now();
      await verify();
      times.push((performance.now() - start) / 1000);
      release();
      await page.close();
    }
    times.sort((a, b) => a - b);
    return `${times[0]!.toFixed(1)} to ${times.at(-1)!.toFixed(1)}`;
  }

  const rows: Record<string, Record<string, string>> = {};
  for (const solver of SOLVERS) {
    rows[`solved by the ${solver}`] = {
      'this machine': await seconds(solver, 1),
      'four times slower': await seconds(solver, 4),
    };
  }
  await gates.close();
  return { title: 'Human verification from tap to token, in seconds', rows };
};

/**
 * Halts the pages' processes for most of the time. The browser's own setting slows only a page's main
 * thread, and here the workers do the work.
 */
async function slowDown(browser: Browser, factor: number): Promise<() => void> {
  if (factor === 1) return () => {};
  const session = await browser.newBrowserCDPSession();
  const { processInfo } = await session.send('SystemInfo.getProcessInfo');
  const pages = processInfo.filter(({ type }) => type === 'renderer').map(({ id }) => id);
  const signal = (name: 'SIGSTOP' | 'SIGCONT') => pages.forEach((id) => process.kill(id, name));

  let running = true;
  let ran = 0;
  let total = 0;
  let last = performance.now();
  const timer = setInterval(() => {
    const now = performance.now();
    total += now - last;
    if (running) ran += now - last;
    last = now;
    const run = ran * factor <= total;
    if (run !== running) signal(run ? 'SIGCONT' : 'SIGSTOP');
    running = run;
  }, 2);
  return () => {
    clearInterval(timer);
    signal('SIGCONT');
  };
}
