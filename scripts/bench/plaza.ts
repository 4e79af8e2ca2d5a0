import type { Browser, ElementHandle, Page } from 'playwright-core';

import { launchBrowser } from '../../journeys/browser';
import { bundlePage } from '../../journeys/bundle';
import { createSandbox } from '../../sandbox/sandbox';
import { PRODUCTION_API_BASE, PRODUCTION_WEB_ORIGIN } from '../../src/core/settings';
import type { Bench } from '../measure';

const entries = 1000;
const slowdown = 4;
const frames = 300;
const pointsPerFrame = 60;
const passes = 5;

/** What scrolls on a page. */
type List = ElementHandle<Element>;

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
}

async function openLoadedPlaza(page: Page): Promise<List> {
  const sandbox = createLongPlaza();
  await openPlaza(page, sandbox);
  const list = await page.evaluateHandle(() =>
    document.querySelector('[data-testid=plaza-card]')!.closest('[style*=overscroll]')!,
  );
  while (!sandbox.log.some(({ query }) => query.startsWith(`?page=${entries / 20}&`))) {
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

async function openSlowly(browser: Browser, open: (page: Page) => Promise<List>) {
  const page = await browser.newPage({ viewport: { width: 390, height: 844 } });
  const list = await open(page);
  const devtools = await page.context().newCDPSession(page);
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: slowdown });
  await list.evaluate((element) => (element.scrollTop = 0));
  await page.waitForTimeout(2000);
  return { page, list, results: [] as number[][] };
}

/** How long each frame took, the longest first. */
const scroll = (list: List) =>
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

/** How far the list has moved for someone who opened a post from it and came back. */
async function movedByLeaving({ page, list }: { page: Page; list: List }): Promise<number> {
  const place = () => list.evaluate((element) => element.scrollTop);
  const cards = page.getByTestId('plaza-card');
  const shown = await cards.evaluateAll((all) =>
    all.findIndex((card) => card.getBoundingClientRect().top > 150),
  );
  const before = await place();
  await cards.nth(shown).click({ position: { x: 100, y: 3 } });
  await page.getByRole('button', { name: '返回' }).click();
  await cards.nth(shown).waitFor();
  return Math.abs((await place()) - before);
}

export const bench: Bench = async () => {
  const browser = await launchBrowser([]);
  const text = await openSlowly(browser, openPlainText);
  const plaza = await openSlowly(browser, openLoadedPlaza);
  // They take turns, so that whatever else the machine does slows them alike.
  for (let pass = 0; pass < passes; pass++) {
    for (const { page, list, results } of [text, plaza]) {
      await page.bringToFront();
      results.push(await scroll(list));
    }
  }
  const moved = await movedByLeaving(plaza);
  await browser.close();

  const row = ({ results }: { results: number[][] }) => {
    const middle = (values: number[]) => Math.round(values.sort((a, b) => a - b)[(passes - 1) / 2]!);
    return {
      'longest frame, ms': middle(results.map((times) => times[0]!)),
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
