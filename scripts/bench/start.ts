import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import path from 'node:path';

import { storedSession } from '../../journeys/storedValues';
import { PRODUCTION_WEB_ORIGIN } from '../../src/core/settings';
import { openBrowserPhones } from '../browserPhones';
import { runExpo } from '../expoExport';
import { keptExport } from '../keptExport';
import type { Bench } from '../measure';
import { scriptBytes, shareOf, slowProcessor } from '../pageTimes';

const runs = 7;
const slowdown = 4;

type Phones = Awaited<ReturnType<typeof openBrowserPhones>>;

/** Bundled with the app's own settings, and loaded by the same page. */
async function exportEmptyApp(): Promise<string> {
  const folder = path.join(import.meta.dirname, '../../.sandbox/empty-app');
  mkdirSync(folder, { recursive: true });
  const entry = ['--entry-file', 'scripts/bench/start/emptyApp.tsx'];
  const release = ['--platform', 'web', '--dev', 'false', '--minify', 'true'];
  await runExpo(['export:embed', ...entry, ...release, '--bundle-output', path.join(folder, 'empty.js')]);
  const page = readFileSync(path.join(await keptExport('web'), 'index.html'), 'utf8');
  writeFileSync(path.join(folder, 'index.html'), page.replace(/\/_expo\/[^"]+\.js/, '/empty.js'));
  return folder;
}

/** Runs in the page before its scripts, and notes when the frame with the control has been drawn. */
function watchStart(control: string): void {
  const tasks: number[] = [];
  new PerformanceObserver((list) => tasks.push(...list.getEntries().map(({ duration }) => duration))).observe(
    {
      type: 'longtask',
    },
  );
  void (async () => {
    while (!document.querySelector(control)) await new Promise(requestAnimationFrame);
    await new Promise(requestAnimationFrame);
    const shown = performance.now();
    // What follows the first screen may be the longest task.
    await new Promise((resolve) => setTimeout(resolve, 500));
    console.info(JSON.stringify({ shown, longestTask: Math.max(0, ...tasks) }));
  })();
}

async function startOnce(phones: Phones, values: Record<string, string>, control: string) {
  const { context, page } = await phones.open(values);
  await page.addInitScript(watchStart, control);
  await slowProcessor(page, slowdown);
  const [note] = await Promise.all([
    page.waitForEvent('console', (message) => message.text().startsWith('{"shown"')),
    page.goto(PRODUCTION_WEB_ORIGIN, { waitUntil: 'commit' }),
  ]);
  const { shown, longestTask }: { shown: number; longestTask: number } = JSON.parse(note.text());
  const bytes = await scriptBytes(page, shown);
  await context.close();
  return { shown, longestTask, bytes };
}

export const bench: Bench = async () => {
  const empty = await openBrowserPhones(await exportEmptyApp());
  const app = await openBrowserPhones();
  const { accounts, sessions } = app.sandbox.world;
  const starts = Object.entries({
    'an empty app': () => startOnce(empty, {}, '[role=button]'),
    'sign-in': () => startOnce(app, {}, '[data-testid=auth-phone]'),
    plaza: () => startOnce(app, storedSession(sessions.open(accounts.lin)), '[data-testid=tab-plaza]'),
  }).map(([name, start]) => ({ name, start, results: [] as Awaited<ReturnType<typeof startOnce>>[] }));
  try {
    // They take turns, so that whatever else the machine does slows them alike.
    for (let run = 0; run < runs; run++) for (const { start, results } of starts) results.push(await start());
  } finally {
    await Promise.all([empty.close(), app.close()]);
  }
  const rows = starts.map(({ name, results }) => {
    const tasks = results.map(({ longestTask }) => longestTask);
    const times = results.map(({ shown }) => shown);
    const row = {
      'scripts, KB': Math.round(Math.max(...results.map(({ bytes }) => bytes)) / 1000),
      'first screen, ms': shareOf(times, 0.5),
      'longest task, ms': shareOf(tasks, 0.5),
      'in the worst run, ms': Math.max(...tasks),
    };
    return [name, row];
  });
  return {
    title: `The middle of ${runs} starts on a processor slowed ${slowdown} times`,
    rows: Object.fromEntries(rows),
  };
};
