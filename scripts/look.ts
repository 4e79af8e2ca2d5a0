// `npm run look`: a picture of every place in each style, in `.sandbox/look/`, and what axe-core finds.
//   npm run look -- post settings      only these, with 'post-report' and the like
import { mkdirSync } from 'node:fs';
import path from 'node:path';

import type { Page } from 'playwright-core';

import { PRODUCTION_WEB_ORIGIN } from '../src/core/settings';
import { ANDROID_APPEARANCE_STORAGE_KEY, androidAppearanceStyles } from '../src/ui/appearance/preferences';
import { axeFindings } from '../journeys/axe';
import { createSheets } from '../journeys/sheets';
import { storedSession } from '../journeys/storedValues';
import { openBrowserPhones } from './browserPhones';
import { loadPlaces, type Name, type Place } from './places';

const PICTURES = path.join(import.meta.dirname, '../.sandbox/look');

/** Until nothing loads and nothing changes any more. */
async function settle(page: Page): Promise<void> {
  const root = page.locator('#root');
  for (let before = ''; ;) {
    // A page with the private player's frame in it never counts as idle.
    if (page.frames().length === 1) await page.waitForLoadState('networkidle');
    const now = await root.innerHTML();
    if (now === before) return;
    before = now;
    await page.waitForTimeout(400);
  }
}

const named = (page: Page, name: Name, kind = '*') =>
  page
    .getByText(name, { exact: true })
    .or(page.getByLabel(name, { exact: true }))
    .or(page.getByPlaceholder(name, { exact: true }))
    .and(page.locator(kind))
    .filter({ visible: true })
    .last();

async function goTo(page: Page, { screen, id, picks, steps = [], shows }: Place): Promise<void> {
  if (picks) createSheets(() => page).willPick(picks);
  await page.goto(`${PRODUCTION_WEB_ORIGIN}/#${screen}${id ? `/${encodeURIComponent(id)}` : ''}`);
  await page.locator('[data-testid=tab-plaza], [data-testid=auth-phone]').waitFor();
  for (const step of steps) {
    await settle(page);
    if (typeof step === 'object' && 'into' in step)
      await named(page, step.into, 'input, textarea').fill(step.type);
    else await named(page, step).click();
  }
  await settle(page);
  // What a step has opened may stand below the edge.
  await (steps.length ? named(page, shows).scrollIntoViewIfNeeded() : named(page, shows).waitFor());
}

async function main() {
  const wanted = process.argv.slice(2);
  mkdirSync(PICTURES, { recursive: true });
  const placesOf = await loadPlaces();
  const phones = await openBrowserPhones();
  const { world } = phones.sandbox;
  const all = Object.entries(placesOf(world));
  const called = (word: string) =>
    all.filter(([name, { screen }]) => screen === word || `${name}-`.startsWith(`${word}-`));
  const unknown = wanted.find((word) => !called(word).length);
  if (unknown) {
    await phones.close();
    console.error(`There is no place '${unknown}'; take one of: ${all.map(([name]) => name).join(', ')}.`);
    process.exitCode = 1;
    return;
  }
  const places = new Map(wanted.length ? wanted.flatMap(called) : all);
  const found = new Map<string, string>();

  async function lookIn(style: string): Promise<void> {
    for (const [name, place] of places) {
      const { as: account = world.accounts.lin } = place;
      const { context, page } = await phones.open({
        ...(account && storedSession(world.sessions.open(account))),
        ...place.stored,
        [ANDROID_APPEARANCE_STORAGE_KEY]: JSON.stringify({ style, reduceMotion: true }),
      });
      page.setDefaultTimeout(15_000);
      page.on('pageerror', (error) => found.set(`${name} ${style} error`, error.message));
      await goTo(page, place).catch((error) => found.set(`${name} ${style} not reached`, String(error)));
      await page.screenshot({ path: path.join(PICTURES, `${name}-${style}.png`) });
      for (const { rule, html } of await axeFindings(page)) {
        found.set(`${name} ${style} ${rule}`, html.slice(0, 300));
      }
      await context.close();
    }
  }

  try {
    await Promise.all(androidAppearanceStyles.map(({ value }) => lookIn(value)));
  } finally {
    await phones.close();
  }
  console.log(`${places.size} places in ${androidAppearanceStyles.length} styles: ${PICTURES}`);

  for (const [finding, html] of found) console.log(`\n✗ ${finding}\n  ${html}`);
  process.exitCode = found.size ? 1 : 0;
}

void main();
