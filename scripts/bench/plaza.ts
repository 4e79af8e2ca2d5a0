import type { Page } from 'playwright-core';

import { launchBrowser } from '../../journeys/browser';
import { bundlePage } from '../../journeys/bundle';
import { createSandbox } from '../../sandbox/sandbox';
import { PRODUCTION_API_BASE, PRODUCTION_WEB_ORIGIN } from '../../src/core/settings';
import type { Bench } from '../measure';

const entries = 1000;
const slowdown = 4;
const frames = 300;
const pointsPerFrame = 60;
const passes = 3;

/** A plaza as long as that, from the posts that there are. */
function createLongPlaza() {
  const sandbox = createSandbox();
  const { plaza, sessions, accounts } = sandbox.world;
  const known = [...plaza.all];
  plaza.all.length = 0;
  while (plaza.all.length < entries) {
    const entry = known[plaza.all.length % known.length]!;
    plaza.all.push({ ...entry, submissionId: crypto.randomUUID() });
  }
  return { ...sandbox, token: sessions.open(accounts.lin) };
}

async function openPlaza(page: Page, { handle, token }: ReturnType<typeof createLongPlaza>) {
  const body = `<!doctype html><meta charset="utf-8"><link rel="stylesheet" href="/sandbox/font/index.css">
    <style>html, body, #root { height: 100%; margin: 0 } #root { display: flex }</style>
    <div id="root"></div><script>${await bundlePage('plazaPage.tsx')}</script>`;
  await page.route(`${PRODUCTION_WEB_ORIGIN}/`, (route) => route.fulfill({ contentType: 'text/html', body }));
  for (const base of [`${PRODUCTION_WEB_ORIGIN}/sandbox`, PRODUCTION_API_BASE]) {
    await page.route(`${base}/**`, async (route) => {
      const request = route.request();
      const reply = await handle(new Request(request.url(), { headers: await request.allHeaders() }));
      const headers = { ...Object.fromEntries(reply.headers), 'access-control-allow-origin': '*' };
      await route.fulfill({ status: reply.status, headers, body: Buffer.from(await reply.arrayBuffer()) });
    });
  }
  await page.goto(`${PRODUCTION_WEB_ORIGIN}/#${token}`);
  await page.getByTestId('plaza-card').first().waitFor();
  return page.evaluateHandle(() =>
    document.querySelector('[data-testid=plaza-card]')!.closest('[style*=overscroll]')!,
  );
}

export const bench: Bench = async () => {
  const sandbox = createLongPlaza();
  const browser = await launchBrowser([]);
  const page = await browser.newPage({ viewport: { width: 390, height: 844 } });
  const list = await openPlaza(page, sandbox);
  while (!sandbox.log.some(({ query }) => query.startsWith(`?page=${entries / 20}&`))) {
    await list.evaluate((element) => (element.scrollTop = element.scrollHeight));
    await page.waitForTimeout(20);
  }

  const devtools = await page.context().newCDPSession(page);
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: slowdown });
  await list.evaluate((element) => (element.scrollTop = 0));
  await page.waitForTimeout(2000);
  const scroll = () =>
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
        return times.sort((a, b) => a - b);
      },
      { frames, pointsPerFrame },
    );
  const rows: Record<string, Record<string, number>> = {};
  for (let pass = 1; pass <= passes; pass++) {
    const times = await scroll();
    rows[`pass ${pass}`] = {
      'longest frame, ms': Math.round(times.at(-1)!),
      '95 of 100 under, ms': Math.round(times[Math.floor(frames * 0.95)]!),
    };
  }
  await browser.close();
  return {
    title: `Scrolling ${pointsPerFrame} points a frame through a plaza of ${entries} on a processor slowed ${slowdown} times`,
    rows,
  };
};
