// `npm run look`: every place in each style, 320 points wide and at font scale 2, and what axe-core finds.
// The pictures, their contact sheets and `findings.txt`, which grows during the run, go to `.sandbox/look/`.
//   npm run look -- post settings      only these, with 'post-report' and the like
//   npm run look -- ios                those of the iOS stage
//   npm run look -- --quick            coarser pictures, and no axe-core
import { appendFileSync, mkdirSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { parseArgs } from 'node:util';

import type { Page } from 'playwright-core';

import { ANDROID_APPEARANCE_STORAGE_KEY } from '../src/ui/appearance/preferences';
import { defaultIOSAppearance, iosAppearanceKey } from '../src/ui/ios/appearancePreferences';
import { axeFindings } from '../journeys/axe';
import { PHONE } from '../journeys/browser';
import { bundlePage } from '../journeys/bundle';
import { storedSession } from '../journeys/storedValues';
import { openBrowserPhones } from './browserPhones';
import { saveContactSheet, type Strip, STRIPS_ON_A_SHEET } from './contactSheet';
import { goToPlace } from './goToPlace';
import { loadPlaces, type Place } from './places';
import { loadStagePlaces, type StagePlace } from './stagePlaces';

const PICTURES = path.join(import.meta.dirname, '../.sandbox/look');
const FINDINGS = path.join(PICTURES, 'findings.txt');
/**
 * So many runs of fillSheets work side by side, each with one place open at a time.
 */
const PAGES_AT_ONCE = 3;

/**
 * Calls a function on the page's window, so visit evaluates the variants' script before it shows
 * any variant.
 */
const restyle = (page: Page, style: string) => page.evaluate((to) => window.restyle(to), style);

/** Each starts from the one before it, and the first from goldglass. */
const variants: Record<string, (page: Page) => Promise<unknown>> = {
  // Nothing to do, since visit stores this style before the app starts.
  goldglass: async () => {},
  dark: (page) => restyle(page, 'dark'),
  light: (page) => restyle(page, 'light'),
  narrow: (page) => page.setViewportSize({ ...PHONE.viewport, width: 320 }),
  // The variant before this one left the page 320 wide, so the usual size is put back first.
  large: async (page) => {
    await page.setViewportSize(PHONE.viewport);
    await page.waitForTimeout(100);
    await page.evaluate(() => window.scaleFonts(2));
  },
};

async function main() {
  const { positionals: wanted, values } = parseArgs({
    allowPositionals: true,
    options: { quick: { type: 'boolean' } },
  });
  mkdirSync(PICTURES, { recursive: true });
  const placesOf = await loadPlaces();
  const stagePlacesOf = await loadStagePlaces();
  const phones = await openBrowserPhones();
  const { world } = phones.sandbox;
  const all = Object.entries({ ...placesOf(world), ...stagePlacesOf(world) });
  // A word takes the places of that screen, and names that equal it or go on with a hyphen: 'post'
  // takes 'post-report', but not 'poster'.
  const called = (word: string) =>
    all.filter(
      ([name, place]) => ('screen' in place && place.screen === word) || `${name}-`.startsWith(`${word}-`),
    );
  const unknown = wanted.find((word) => !called(word).length);
  if (unknown) {
    // The names depend on the sandbox's world, so a wrong word shows only once the phones are
    // open, and they must be closed before leaving.
    await phones.close();
    console.error(`There is no place '${unknown}'; take one of: ${all.map(([name]) => name).join(', ')}.`);
    process.exitCode = 1;
    return;
  }
  // The map drops duplicates: 'post post-report' finds 'post-report' twice and visits it once.
  const places = new Map(wanted.length ? wanted.flatMap(called) : all);
  const variantsPage = await bundlePage('variantsPage.ts');
  const found: string[] = [];
  // Empties the findings of the last run, since report only appends.
  writeFileSync(FINDINGS, '');

  function report(what: string, detail: string): void {
    const finding = `✗ ${what}\n  ${detail}\n`;
    found.push(finding);
    appendFileSync(FINDINGS, finding);
  }

  // Photographs one place in every variant, one after the other on the same page. Failures become
  // findings, so one bad place doesn't stop the rest.
  async function visit(name: string, place: Place | StagePlace): Promise<Strip> {
    // The default stands in only for undefined; a place with null is opened without a session.
    const { as: account = world.accounts.lin } = place;
    const look = { style: 'goldglass', reduceMotion: true };
    // Later entries win: a place may replace the session's values, but not the look, as the
    // variants count on starting from goldglass.
    const { context, page } = await phones.open(
      {
        ...(account && storedSession(world.sessions.open(account))),
        ...place.stored,
        [ANDROID_APPEARANCE_STORAGE_KEY]: JSON.stringify(look),
        [iosAppearanceKey]: JSON.stringify({ ...defaultIOSAppearance, ...look }),
      },
      values.quick ? 1 : 2,
    );
    // Returns a handler for errors, which fits both `catch` and the page's event.
    const note = (what: string) => (error: unknown) => report(`${name} ${what}`, String(error));
    const pictures: Buffer[] = [];
    const seen = new Set<string>();
    let title = name;
    // Set before the app starts, so that errors during loading are found too.
    page.on('pageerror', note('error'));
    try {
      // An unreached place is still photographed, as the picture may show why; its title on the
      // sheet tells.
      await goToPlace(page, place).catch((error: unknown) => {
        title = `${name} (not reached)`;
        note('not reached')(error);
      });
      await page.evaluate(variantsPage);
      // Runs in the order in which the variants are written, which they rely on.
      for (const [variant, show] of Object.entries(variants)) {
        await show(page).catch(note(`${variant} not shown`));
        await page.waitForTimeout(100);
        pictures.push(await page.screenshot({ path: path.join(PICTURES, `${name}-${variant}.png`) }));
        for (const { rule, why, element } of values.quick ? [] : await axeFindings(page)) {
          const detail = `${why}\n  ${element}`;
          // The same detail often returns in the next variant, so it is reported once for a place,
          // under the variant that showed it first.
          if (!seen.has(detail)) report(`${name} ${variant} ${rule}`, detail);
          seen.add(detail);
        }
      }
    } catch (error) {
      // The pictures taken until then still go onto the sheet.
      note('not pictured')(error);
    }
    await context.close();
    return { name: title, pictures };
  }

  const waiting = [...places];
  let sheets = 0;

  async function fillSheets(): Promise<void> {
    // The runs share `waiting` and `sheets`. Both are changed with no await between, so no place
    // or sheet number is taken twice. With 20 places the sheets get 8, 8 and 4.
    while (waiting.length) {
      const file = path.join(PICTURES, `sheet-${String(++sheets).padStart(2, '0')}.png`);
      const strips: Strip[] = [];
      for (const [name, place] of waiting.splice(0, STRIPS_ON_A_SHEET)) strips.push(await visit(name, place));
      // The sheet is drawn in a context of its own, opened with no stored values.
      const { context, page } = await phones.open({}, 1);
      await saveContactSheet(page, strips, file);
      await context.close();
    }
  }

  try {
    await Promise.all(Array.from({ length: PAGES_AT_ONCE }, fillSheets));
  } finally {
    await phones.close();
  }
  console.log(`${places.size} places on ${sheets} sheets: ${PICTURES}`);

  for (const finding of found) console.log(finding);
  process.exitCode = found.length ? 1 : 0;
}

void main();
